namespace net;

/// <summary>Values of <see cref="StoryInfo.state"/>.</summary>
public static class StoryState
{
    public const int Locked = 0, New = 1, Tried = 2, Cleared = 3;
}
