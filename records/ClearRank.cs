namespace net;

/// <summary>Ranks for the score in a stage, stored in <see cref="StoryInfo.clearRank"/>.</summary>
public static class ClearRank
{
    public const int None = 0, C = 1, B = 2, A = 3, S = 4;
}
