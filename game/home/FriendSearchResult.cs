namespace Velmira;

/// <summary>The list with the player whom a search has found.</summary>
public class FriendSearchResult : Component
{
    /// <summary>The code that was searched for.</summary>
    public static long FriendUserCode;

    /// <summary>1: a player has that code.</summary>
    public static int SearchResult;
}
