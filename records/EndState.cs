namespace net;

/// <summary>Values of <see cref="RequestStoryPuzzleResult.endState"/>.</summary>
public static class EndState
{
    public const int GivenUp = 0, Finished = 1;
}
