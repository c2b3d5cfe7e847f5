namespace Velmira;

/// <summary>Pattern of pieces with which a stage drama fills the board.</summary>
public class PazzleBlockPatternData
{
    public const int LINE_X = 6;
    public const int LINE_Y = 5;

    public int Id;

    /// <summary>
    /// Whether the pattern always uses the same pieces. Otherwise they are shifted at random each time.
    /// </summary>
    public bool Fix;

    /// <summary>Indexes into the stage's list of pieces, row by row from the top.</summary>
    public int[] Array = new int[LINE_X * LINE_Y];
}
