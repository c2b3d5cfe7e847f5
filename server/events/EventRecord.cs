using System.Text.Json.Serialization;
using net;

namespace Velmira.Server;

/// <summary>A player's results in an event.</summary>
sealed class EventRecord
{
    /// <summary>The score that earns the event's rewards: points, likes or ornaments, depending on the event.</summary>
    public int Score { get; set; }

    /// <summary>
    /// Most likes in a single play. Determines the player's rank, except in gathering events, which use the score.
    /// </summary>
    [JsonPropertyName("BestPlay")]
    public int BestPlayLikes { get; set; }

    // User rank, initial likes and team from the player's best play. In gathering events, from the most recent play.
    public int UserRank { get; set; }
    public int InitialLikePoint { get; set; }
    public List<CardInfo> Team { get; set; } = [];

    /// <summary>The player's rank as last sent to the game.</summary>
    [JsonPropertyName("ToldRank")]
    public int LastSentRank { get; set; }

    /// <summary>Whether the event has ended and the player has received the rewards for the final rank.</summary>
    [JsonPropertyName("PlacePaid")]
    public bool IsRankFinal { get; set; }

    /// <summary>The player's points in the final ranking, or null if the rank isn't final yet.</summary>
    [JsonPropertyName("PaidPoints")]
    public int? FinalPoints { get; set; }

    /// <summary>
    /// The best rank that has been rewarded. 0 if the player had no rank, null if no reward has been given yet.
    /// </summary>
    [JsonPropertyName("PaidPlace")]
    public int? RewardedRank { get; set; }

    /// <summary>The player's ornament board, or null if the event has none.</summary>
    public UserCollectionEventInfo? Board { get; set; }

    /// <summary>Number of each item collected in a gathering event, in the order of the event's items.</summary>
    public int[] ItemCounts { get; set; } = new int[5];
}
