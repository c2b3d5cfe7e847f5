namespace net;

/// <summary>How far a player has come with a chapter: the values of <see cref="ChapterInfo.state"/>.</summary>
public static class ChapterState
{
    public const int Closed = 0, Open = 1, Read = 2;
}
