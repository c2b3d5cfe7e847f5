namespace Velmira;

/// <summary>A cell of an animation.</summary>
public class kx_AnimePatternUnit
{
    /// <summary>Column and row in the sheet, starting at the upper left.</summary>
    public int px, py;

    /// <summary>
    /// How much longer than <see cref="kx_AnimePatternData.BaseFrame"/> this cell is shown, in frames.
    /// </summary>
    public int frame_add;

    public Color color = new(1, 1, 1);
}
