namespace net;

/// <summary>States of an ornament board and its parts.</summary>
public static class OrnamentState
{
    public const int Incomplete = 0;

    /// <summary>Completed in the most recent stage.</summary>
    public const int JustCompleted = 1;

    public const int CompletedBefore = 2;
}
