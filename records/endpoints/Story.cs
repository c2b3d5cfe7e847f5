using vosk;

namespace net;

[Endpoint("story/puzzle_start")]
public class RequestStoryPuzzleStart : RequestBase
{
    public int teamId;
    public string storyId;
    public List<string> skillItems;
}

public partial class ResponseStoryPuzzleStart : ResponseBase
{
    public ResourceInfo resource;
    public string gameId;
    public List<OtherProfileInfo> supporters;
    public List<RewardInfo> friendRewards;
    public RewardInfo doramaReward, perfectReward;
    public List<string> gatherItems;
    public List<ItemInfo> items;
}

/// <summary>Reports the result of a stage. <c>endState</c> is an <see cref="EndState"/>.</summary>
[Endpoint("story/puzzle_result")]
public class RequestStoryPuzzleResult : RequestBase
{
    public string gameId;
    public int likePoint, ageageCoin, initialLikePoint, endState, isPerfect, isDorama;
    public List<RewardInfo> rewards = [];
    public List<CollectionEventItemInfo> collectionEventItems = [];
    public int gatherRankingEventBonusPoint, gatherRankingEventPanelCount;
    public List<GatherRankingEventItemInfo> gatherRankingEventItem = [];
    public int skillCount, doramaCount, penlightCount, goldPieceCount, reinbowPieceCount;
}

/// <summary>
/// <c>state</c> is 0 if the stage wasn't cleared. <c>clearRank</c> is a <see cref="ClearRank"/>.
/// </summary>
public partial class ResponseStoryPuzzleResult : ResponseBase
{
    public int likePoint, state, clearRank, presentCount;
    public ResourceInfo resource;
    public List<RewardInfo> rewards, rankUpRewards;
    public List<StoryInfo> stories;
    public List<CardInfo> cards;
    public List<ItemInfo> items;
    public List<GalleryInfo> galleries;
    public List<SoundCollectionInfo> soundCollections;
    public List<PresentInfo> presents;
    public List<OtherProfileInfo> recommendUsers;
    public EventScoreInfo eventScore;
    public UserCollectionEventInfo userCollection;
    public UserGatherRankingEventInfo userGatherRanking;
    public string bingoId;
    public int bingoState;
    public List<MissionInfo> missions;
    public int totalScoreAttackPoint;
}
