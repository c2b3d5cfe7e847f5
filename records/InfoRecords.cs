using vosk;

namespace net;

/// <summary>
/// The player's profile. <c>boxSize</c> counts the slots bought on top of the rank's, <c>towerFloor</c> from 1.
/// </summary>
public partial class ProfileInfo : Record
{
    public long userId;
    public string name, comment;
    public long leaderCardUid;
    public int teamId;
    public string titleId;
    public int stepId;
    public string userCode;
    public int boxSize, birthYear, birthMonth, towerFloor;
}

/// <summary>
/// The stamina is that of <c>staminaRecoverAt</c>, in unix seconds; what has come back since then is not in it.
/// </summary>
public partial class ResourceInfo : Record
{
    public int rank, exp, payJewel, freeJewel, ageageCoin, stamina;
    public long staminaRecoverAt;
}

/// <summary>
/// Another player. <c>friendState</c>: 0 no relation, 1 asked by the player, 2 asked the player, 3 friends.
/// </summary>
public partial class OtherProfileInfo : Record
{
    public long userId;
    public string name, comment;
    public int friendState, rank, likePoint;
    public string leaderCardId, titleId;
    public int towerFloor;
    public long loginAt;
}

/// <summary>Stamina received for sharing the game.</summary>
public partial class SnsRecoverInfo : Record
{
    public int count;
    public long recoverAt;
}

/// <summary>A card that the player owns. <c>attachedCardId</c> names the friend ticket it was trained with.</summary>
public partial class CardInfo : Record
{
    public long uid;
    public string cardId;
    public int level, exp, luckPoint, favorite, isNew;
    public string attachedCardId;
}

/// <summary>
/// Up to three cards in the order of their places; teams count from 1. Without a name the game makes one.
/// </summary>
public partial class TeamInfo : Record
{
    public int teamId;
    public string name;
    public List<long> memberUids;
}

public partial class ItemInfo : Record
{
    public string itemId;
    public int count;
}

public partial class TitleInfo : Record
{
    public string titleId;
    public int state;
}

/// <summary><c>state</c>: 0 closed, 1 new, 2 open, 3 cleared. <c>clearRank</c>: 0 none, 1 C, 2 B, 3 A, 4 S.</summary>
public partial class StoryInfo : Record
{
    public string storyId;
    public int state, clearRank, highLikePoint, highLikePointUserRank;
    public string highLikePointCard1Id;
    public int highLikePointCard1Level;
    public string highLikePointCard2Id;
    public int highLikePointCard2Level;
    public string highLikePointCard3Id;
    public int highLikePointCard3Level, highLikePointInitialLikePoint;
    public long highLikePointUpdateTime;
}

/// <summary><c>state</c>: 0 locked, 1 open, 2 read.</summary>
public partial class ChapterInfo : Record
{
    public string chapterId;
    public int state;
}

/// <summary><c>state</c>: 0 open, 1 cleared, 2 reward received.</summary>
public partial class MissionInfo : Record
{
    public string missionId;
    public int state, value;
}

/// <summary>
/// A picture of nine parts. <c>galleryState</c>: 0 collecting, 1 complete, 2 reward received. <c>states</c> lists the
/// parts won in their order; <c>partsStates</c> tells of each part 0 closed, 1 won, 2 opened.
/// </summary>
public partial class GalleryInfo : Record, IPanels
{
    public string galleryId;
    public int galleryState;
    public List<int> states, partsStates;

    string IPanels.Id => galleryId;
    PanelsState IPanels.State { get => (PanelsState)galleryState; set => galleryState = (int)value; }
    int IPanels.Size => IPanels.OfPicture;
    List<int> IPanels.Held => states ??= [];
    List<int> IPanels.Panels => partsStates ??= [];
}

/// <summary>A song of sixteen parts, with the same states as <see cref="GalleryInfo"/>.</summary>
public partial class SoundCollectionInfo : Record, IPanels
{
    public string soundCollectionId;
    public int soundCollectionState;
    public List<int> states, partsStates;

    string IPanels.Id => soundCollectionId;
    PanelsState IPanels.State { get => (PanelsState)soundCollectionState; set => soundCollectionState = (int)value; }
    int IPanels.Size => IPanels.OfRecord;
    List<int> IPanels.Held => states ??= [];
    List<int> IPanels.Panels => partsStates ??= [];
}

public partial class EventScoreInfo : Record
{
    public string eventId;
    public int score, state;
}

/// <summary>A cell of the bingo card, by rows from 0 to 24. <c>state</c>: 0 closed, 1 newly marked, 2 marked.</summary>
public partial class BingoState : Record
{
    public int index;
    public string characterId;
    public int state;
}

public partial class PurchaseBonusInfo : Record
{
    public string purchaseBonusId;
    public int payCount;
}

public partial class PurchaseSetItem : Record
{
    public string purchaseSetItemId;
    public int payCount;
}

/// <summary><c>itemType</c>: 1 item, 2 skill item, 3 card, 4 gallery part, 6 song part, 8 event item.</summary>
public partial class RewardInfo : Record
{
    public int itemType;
    public string itemId;
    public int count, rarity;
}

/// <summary>
/// A present in the box, with the item types of <see cref="RewardInfo"/>. Without an expiry the time is 0.
/// </summary>
public partial class PresentInfo : Record
{
    public long presentId;
    public int itemType;
    public string itemId;
    public int count;
    public string title, message, conditionId;
    public long receiveTime, expireTime;
}

/// <summary>Today's gift of a login bonus; <c>loginCount</c> is its day.</summary>
public partial class LoginBonusInfo : Record
{
    public string loginBonusId;
    public int loginCount, itemType;
    public string itemId;
    public int count;
}

/// <summary>Higher display orders come first.</summary>
public partial class NoticeInfo : Record
{
    public int noticeId;
    public string bannerId, title;
    public int displayOrder;
    public long displayDate;
    public int isRead;
}

/// <summary>A line of a score ranking, with the team that reached the score.</summary>
public partial class ScoreAtackEventRankingInfo : Record
{
    public int userId;
    public string name, eventId;
    public int rank, lastRank, highLikePoint, highLikePointUserRank;
    public string highLikePointCard1Id;
    public int highLikePointCard1Level;
    public string highLikePointCard2Id;
    public int highLikePointCard2Level;
    public string highLikePointCard3Id;
    public int highLikePointCard3Level, highLikePointInitialLikePoint;
}

/// <summary>A line of a gathering ranking, with the player's team.</summary>
public partial class GatherRankingEventRankingInfo : Record
{
    public int userId;
    public string name, eventId;
    public int rank, lastRank, gatherPoint, UserRank;
    public string card1Id;
    public int card1Level;
    public string card2Id;
    public int card2Level;
    public string card3Id;
    public int card3Level;
}

public partial class UserGatherRankingEventInfo : Record
{
    public int userId;
    public string eventId;
    public int gatherPoint, item1Count, item2Count, item3Count, item4Count, item5Count;
}

public partial class TotalGatherPointInfo : Record
{
    public string eventId;
    public int totalGatherPoint;
}

public partial class GatherRankingEventItemInfo : Record
{
    public string itemId;
    public int count;
}

public partial class CollectionEventItemInfo : Record
{
    public string itemId;
    public int count;
}

/// <summary>The player's ornament board.</summary>
public partial class UserCollectionEventInfo : Record
{
    public int userId;
    public string eventCollectionRewardId;
    public int state;
    public List<UserCollectionEventPartsInfo> userCollectionParts;
}

/// <summary><c>state</c> up to 1: the part is still being filled.</summary>
public partial class UserCollectionEventPartsInfo : Record
{
    public int userId;
    public string eventCollectionRewardPartsId;
    public int count, state;
}

/// <summary><c>state</c>: 1 can be greeted, 2 was greeted today; 3 and 4 the same for guests.</summary>
public partial class TowerCharacterInfo : Record
{
    public string characterId;
    public int totalLuckPoint, state;
}

/// <summary>How often the player has bought the offer.</summary>
public partial class TowerShopItemInfo : Record
{
    public string towerShopItemId;
    public int dailyCount, weeklyCount, monthlyCount, totalCount;
}

/// <summary>The player's own votes for a candidate.</summary>
public partial class VoteInfo : Record
{
    public string voteId, candidateId;
    public int voteCount;
}

/// <summary>All votes for a candidate.</summary>
public partial class VoteCandidateInfo : Record
{
    public string voteId, candidateId;
    public int totalCount;
}
