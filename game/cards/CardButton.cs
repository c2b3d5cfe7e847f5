namespace Velmira;

/// <summary>A button that turns grey, with all that lies on it, while it cannot be used.</summary>
public static class CardButton
{
    static readonly Color grey = new(0.5f, 0.5f, 0.5f);

    public static void SetEnabled(Button button, bool enabled)
    {
        foreach (var sprite in button.Self.GetAll<Sprite>(true))
            sprite.Color = enabled ? new Color(1, 1, 1) : grey;
        button.Enabled = enabled;
    }
}
