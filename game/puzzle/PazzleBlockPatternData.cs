namespace Velmira;

/// <summary>A picture that a stage drama lays over the whole board.</summary>
public class PazzleBlockPatternData
{
    public const int LINE_X = 6;
    public const int LINE_Y = 5;

    public int Id;

    /// <summary>The pieces are always the same; else the shapes change their pieces from use to use.</summary>
    public bool Fix;

    /// <summary>Row by row from the top: places in the stage's list.</summary>
    public int[] Array = new int[LINE_X * LINE_Y];
}
