namespace net;

/// <summary>Values of <see cref="ChapterInfo.state"/>.</summary>
public static class ChapterState
{
    public const int Closed = 0, Open = 1, Read = 2;
}
