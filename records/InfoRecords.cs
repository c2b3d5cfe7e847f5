using vosk;

namespace net;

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

public partial class ResourceInfo : Record
{
    public int rank, exp, payJewel, freeJewel, ageageCoin, stamina;
    public long staminaRecoverAt;
}

public partial class OtherProfileInfo : Record
{
    public long userId;
    public string name, comment;
    public int friendState, rank, likePoint;
    public string leaderCardId, titleId;
    public int towerFloor;
    public long loginAt;
}

public partial class SnsRecoverInfo : Record
{
    public int count;
    public long recoverAt;
}

public partial class CardInfo : Record
{
    public long uid;
    public string cardId;
    public int level, exp, luckPoint, favorite, isNew;
    public string attachedCardId;
}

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
    public int state;
}

public partial class MissionInfo : Record
{
    public string missionId;
    public int state, value;
}

public partial class GalleryInfo : Record
{
    public string galleryId;
    public int galleryState;
    public List<int> states, partsStates;
}

public partial class SoundCollectionInfo : Record
{
    public string soundCollectionId;
    public int soundCollectionState;
    public List<int> states, partsStates;
}

public partial class EventScoreInfo : Record
{
    public string eventId;
    public int score, state;
}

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

public partial class RewardInfo : Record
{
    public int itemType;
    public string itemId;
    public int count, rarity;
}

public partial class PresentInfo : Record
{
    public long presentId;
    public int itemType;
    public string itemId;
    public int count;
    public string title, message, conditionId;
    public long receiveTime, expireTime;
}

public partial class LoginBonusInfo : Record
{
    public string loginBonusId;
    public int loginCount, itemType;
    public string itemId;
    public int count;
}

public partial class NoticeInfo : Record
{
    public int noticeId;
    public string bannerId, title;
    public int displayOrder;
    public long displayDate;
    public int isRead;
}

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

public partial class UserCollectionEventInfo : Record
{
    public int userId;
    public string eventCollectionRewardId;
    public int state;
    public List<UserCollectionEventPartsInfo> userCollectionParts;
}

public partial class UserCollectionEventPartsInfo : Record
{
    public int userId;
    public string eventCollectionRewardPartsId;
    public int count, state;
}

public partial class TowerCharacterInfo : Record
{
    public string characterId;
    public int totalLuckPoint, state;
}

public partial class TowerShopItemInfo : Record
{
    public string towerShopItemId;
    public int dailyCount, weeklyCount, monthlyCount, totalCount;
}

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
