using net;

namespace Velmira.Server;

/// <summary>A stage that the player has begun, with what was promised at its start.</summary>
sealed class Play
{
    public string GameId { get; set; } = "";
    public string StageId { get; set; } = "";

    /// <summary>The season whose event counts the play: the last ones before midnight end in the next.</summary>
    public int? Season { get; set; }
    public List<CardInfo> Team { get; set; } = [];
    public List<RewardInfo> FriendRewards { get; set; } = [];
    public RewardInfo DoramaReward { get; set; } = new();
    public RewardInfo PerfectReward { get; set; } = new();
}
