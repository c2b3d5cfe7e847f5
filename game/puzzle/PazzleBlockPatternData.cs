namespace Velmira;

/// <summary>An arrangement of pieces that a stage drama puts on the board.</summary>
public class PazzleBlockPatternData
{
    public const int LINE_X = 6;
    public const int LINE_Y = 5;

    public int Id;

    /// <summary>
    /// Whether the pattern always uses the same pieces. If not, the same random number is added to all indexes.
    /// </summary>
    public bool Fix;

    /// <summary>Indexes into the stage's list of pieces, row by row from the top.</summary>
    public int[] Array = new int[LINE_X * LINE_Y];
}
