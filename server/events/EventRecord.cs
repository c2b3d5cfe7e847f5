using net;

namespace Velmira.Server;

/// <summary>What a player has done in an event.</summary>
sealed class EventRecord
{
    /// <summary>What the event's rewards count: points, ♥, ornaments or gathered points. It only grows.</summary>
    public int Score { get; set; }

    /// <summary>The play by which the player's place goes: the best one, or in a gathering the latest.</summary>
    public int BestPlay { get; set; }
    public int UserRank { get; set; }
    public int InitialLikePoint { get; set; }
    public List<CardInfo> Team { get; set; } = [];

    /// <summary>The place that the player saw last.</summary>
    public int ToldRank { get; set; }

    /// <summary>The rewards for the final place are in the present box.</summary>
    public bool PlacePaid { get; set; }

    /// <summary>The points that were worth those rewards: a play that ends later moves the place no more.</summary>
    public int? PaidPoints { get; set; }

    /// <summary>The best place that was paid; 0 for who had none.</summary>
    public int? PaidPlace { get; set; }

    /// <summary>The ornament board; what the latest play completed has state 1, what was complete before it 2.</summary>
    public UserCollectionEventInfo? Board { get; set; }

    /// <summary>How many of each of the gathering's items fell for the player.</summary>
    public int[] ItemCounts { get; set; } = new int[5];
}
