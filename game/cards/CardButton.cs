namespace Velmira;

/// <summary>A pink button that turns grey while it cannot be used.</summary>
public static class CardButton
{
    static readonly Color pinkEdge = new(0.678f, 0.063f, 0.384f);
    static readonly Color greyEdge = new(0.498f, 0.451f, 0.576f);

    public static void SetEnabled(Button button, bool enabled)
    {
        button.NormalSprite = enabled ? "btn_pink" : "btn_off";
        button.Self.GetInChildren<Label>(true).Outline = enabled ? pinkEdge : greyEdge;
        button.Enabled = enabled;
    }
}
