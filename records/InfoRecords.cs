using vosk;

namespace net;

/// <summary>
/// The player's profile. <c>boxSize</c> is the number of card slots bought. It doesn't include the slots that come with
/// the player's rank. <c>towerFloor</c> starts at 1.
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
/// The player's currencies and rank. <c>stamina</c> is the value at the time <c>staminaRecoverAt</c>, which is in Unix
/// seconds. Stamina that has regenerated since then isn't included.
/// </summary>
public partial class ResourceInfo : Record
{
    public int rank, exp, payJewel, freeJewel, ageageCoin, stamina;
    public long staminaRecoverAt;
}

/// <summary>Another player. <c>friendState</c> is a <see cref="FriendState"/>.</summary>
public partial class OtherProfileInfo : Record
{
    public long userId;
    public string name, comment;
    public int friendState, rank, likePoint;
    public string leaderCardId, titleId;
    public int towerFloor;
    public long loginAt;
}

/// <summary>Number of stamina rewards for sharing the game, and the Unix time of the last one.</summary>
public partial class SnsRecoverInfo : Record
{
    public int count;
    public long recoverAt;
}

/// <summary>
/// A card that the player owns. <c>attachedCardId</c> is the friend ticket last used to train it, or "".
/// </summary>
public partial class CardInfo : Record
{
    public long uid;
    public string cardId;
    public int level, exp, luckPoint, favorite, isNew;
    public string attachedCardId;
}

/// <summary>A team of up to three cards. Ids start at 1. If the name is empty, the game generates one.</summary>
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

/// <summary>
/// The player's progress in a stage. <c>state</c> is a <see cref="StoryState"/>, <c>clearRank</c> a
/// <see cref="ClearRank"/>.
/// </summary>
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

public partial class ChapterInfo : Record
{
    public string chapterId;

    /// <summary>A <see cref="ChapterState"/>.</summary>
    public int state;
}

/// <summary>The player's progress in a mission. <c>state</c> is a <see cref="MissionState"/>.</summary>
public partial class MissionInfo : Record
{
    public string missionId;
    public int state, value;
}

/// <summary>
/// A picture with nine panels. <c>galleryState</c> is a <see cref="PanelsState"/>. <c>states</c> contains the indexes
/// of the collected panels, <c>partsStates</c> the <see cref="PanelState"/> of each panel.
/// </summary>
public partial class GalleryInfo : Record, IPanels
{
    public string galleryId;
    public int galleryState;
    public List<int> states, partsStates;

    string IPanels.Id => galleryId;
    PanelsState IPanels.State { get => (PanelsState)galleryState; set => galleryState = (int)value; }
    int IPanels.Size => IPanels.PanelsPerPicture;
    List<int> IPanels.Held => states ??= [];
    List<int> IPanels.Panels => partsStates ??= [];
}

/// <summary>A music record with sixteen panels. Its fields correspond to those of <see cref="GalleryInfo"/>.</summary>
public partial class SoundCollectionInfo : Record, IPanels
{
    public string soundCollectionId;
    public int soundCollectionState;
    public List<int> states, partsStates;

    string IPanels.Id => soundCollectionId;
    PanelsState IPanels.State { get => (PanelsState)soundCollectionState; set => soundCollectionState = (int)value; }
    int IPanels.Size => IPanels.PanelsPerRecord;
    List<int> IPanels.Held => states ??= [];
    List<int> IPanels.Panels => partsStates ??= [];
}

public partial class EventScoreInfo : Record
{
    public string eventId;
    public int score, state;
}

/// <summary>
/// A cell of the bingo card. <c>index</c> ranges from 0 to 24, row by row. <c>state</c> is one of the cell states in
/// <see cref="BingoRules"/>.
/// </summary>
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

/// <summary>A reward. <c>itemType</c> is an <see cref="Velmira.ItemKind"/>.</summary>
public partial class RewardInfo : Record
{
    public int itemType;
    public string itemId;
    public int count, rarity;
}

/// <summary>
/// A present in the present box. <c>itemType</c> is an <see cref="Velmira.ItemKind"/>. <c>expireTime</c> is 0 if it
/// doesn't expire.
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

/// <summary>Today's reward from a login bonus. <c>loginCount</c> is the day, starting at 1.</summary>
public partial class LoginBonusInfo : Record
{
    public string loginBonusId;
    public int loginCount, itemType;
    public string itemId;
    public int count;
}

/// <summary>News for the player. Entries with a higher <c>displayOrder</c> come first.</summary>
public partial class NoticeInfo : Record
{
    public int noticeId;
    public string bannerId, title;
    public int displayOrder;
    public long displayDate;
    public int isRead;
}

/// <summary>An entry in the ranking of a score attack, with the team that achieved the score.</summary>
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

/// <summary>An entry in the ranking of a gathering event, with the player's team.</summary>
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

/// <summary>The player's ornament board in an event. <c>state</c> is an <see cref="OrnamentState"/>.</summary>
public partial class UserCollectionEventInfo : Record
{
    public int userId;
    public string eventCollectionRewardId;
    public int state;
    public List<UserCollectionEventPartsInfo> userCollectionParts;
}

/// <summary>A part of an ornament board. <c>state</c> is an <see cref="OrnamentState"/>.</summary>
public partial class UserCollectionEventPartsInfo : Record
{
    public int userId;
    public string eventCollectionRewardPartsId;
    public int count, state;
}

/// <summary>An idol or guest in the tower. <c>state</c> is a <see cref="TowerResidentState"/>.</summary>
public partial class TowerCharacterInfo : Record
{
    public string characterId;
    public int totalLuckPoint, state;
}

/// <summary>How many times the player has bought an item in the tower shop.</summary>
public partial class TowerShopItemInfo : Record
{
    public string towerShopItemId;
    public int dailyCount, weeklyCount, monthlyCount, totalCount;
}

/// <summary>The player's votes for a candidate.</summary>
public partial class VoteInfo : Record
{
    public string voteId, candidateId;
    public int voteCount;
}

public partial class VoteCandidateInfo : Record
{
    public string voteId, candidateId;
    public int totalCount;
}
