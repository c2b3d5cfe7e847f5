using net;

namespace Velmira.Server;

/// <summary>A stage that the player has started, with the rewards promised at the start.</summary>
sealed class Play
{
    public string GameId { get; set; } = "";
    public string StageId { get; set; } = "";

    /// <summary>
    /// The season in which the stage was started. The points count toward this season even if the next one begins
    /// before the player finishes. Null in saves from older versions.
    /// </summary>
    public int? Season { get; set; }
    public List<CardInfo> Team { get; set; } = [];
    public List<RewardInfo> FriendRewards { get; set; } = [];
    public RewardInfo DoramaReward { get; set; } = new();
    public RewardInfo PerfectReward { get; set; } = new();
}
