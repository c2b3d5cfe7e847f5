namespace Velmira;

/// <summary>One of the 25 cells.</summary>
public sealed class BingoCell : Component
{
    /// <summary>Its ground, fading in when the cell opens.</summary>
    public Sprite Opened = null!;

    /// <summary>None on the free cell in the middle.</summary>
    public Sprite? Chara;

    public SceneObject Star = null!;
}
