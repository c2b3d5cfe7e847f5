namespace Velmira;

/// <summary>Badge that shows the number of new or pending items. Hidden if there are none.</summary>
public sealed class CountBadge : Component
{
    public Label Value = null!;

    public void Show(int count)
    {
        Self.SetActive(count > 0);
        Value.Text = $"{count}";
    }
}
