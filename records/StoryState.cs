namespace net;

/// <summary>How far a player has come with a stage: the values of <see cref="StoryInfo.state"/>.</summary>
public static class StoryState
{
    public const int New = 1, Tried = 2, Cleared = 3;
}
