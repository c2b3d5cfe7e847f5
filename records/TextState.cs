namespace net;

/// <summary>Values of <c>state</c> in the responses to a new name or comment.</summary>
public static class TextState
{
    public const int Accepted = 1, Rejected = 2;
}
