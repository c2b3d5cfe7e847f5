namespace Velmira;

/// <summary>An animation out of cells of a sheet.</summary>
public class kx_AnimePatternData
{
    public enum Type
    {
        ONESHOT,
        LOOP,

        /// <summary>To the last cell and back, once.</summary>
        PINGPONG,
    }

    public string Name = "";
    public Type PlayFormat;

    /// <summary>Frames of 1/60 second for a cell.</summary>
    public int BaseFrame = 10;

    /// <summary>Colours the picture as each cell tells.</summary>
    public bool UseColor;

    public List<kx_AnimePatternUnit> PatternUnit = [];
}
