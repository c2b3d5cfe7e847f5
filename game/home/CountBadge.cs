namespace Velmira;

/// <summary>Badge showing a number of pending items. Hidden if there are none.</summary>
public sealed class CountBadge : Component
{
    public Label Value = null!;

    public void Show(int count)
    {
        Self.SetActive(count > 0);
        Value.Text = $"{count}";
    }
}
