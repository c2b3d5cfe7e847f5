namespace net;

/// <summary>Values of <c>state</c> in the responses to requests that set the player's name or comment.</summary>
public static class TextReviewResult
{
    public const int Accepted = 1, Rejected = 2;
}
