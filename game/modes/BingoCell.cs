namespace Velmira;

public sealed class BingoCell : Component
{
    /// <summary>Background that fades in when the cell is opened.</summary>
    public Sprite Opened = null!;

    /// <summary>Face of the idol; null for the free cell in the middle.</summary>
    public Sprite? Chara;

    public SceneObject Star = null!;
}
