namespace Velmira;

/// <summary>An animation made of cells from a sprite sheet.</summary>
public class kx_AnimePatternData
{
    public enum Type
    {
        ONESHOT,
        LOOP,

        /// <summary>Plays to the last cell and back once.</summary>
        PINGPONG,
    }

    public string Name = "";
    public Type PlayFormat;

    /// <summary>Duration of a cell, in frames of 1/60 second.</summary>
    public int BaseFrame = 10;

    /// <summary>Whether to apply the color of each cell to the picture.</summary>
    public bool UseColor;

    public List<kx_AnimePatternUnit> PatternUnit = [];
}
