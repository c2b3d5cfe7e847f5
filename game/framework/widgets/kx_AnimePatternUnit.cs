namespace Velmira;

/// <summary>A cell of an animation.</summary>
public class kx_AnimePatternUnit
{
    /// <summary>Column and row on the sheet, from the upper left.</summary>
    public int px, py;

    /// <summary>Frames on top of those that all cells of the animation have.</summary>
    public int frame_add;

    public Color color = new(1, 1, 1);
}
