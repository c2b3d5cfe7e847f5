using vosk;

namespace net;

public class RequestUserProfile : RequestBase;

public class ResponseUserProfile : ResponseBase
{
    public int mainTeamId;
    public string tutorialFlag;
    public ProfileInfo profile;
    public ResourceInfo resource;
    public List<ItemInfo> items;
    public List<CardInfo> cards;
    public List<TeamInfo> teams;
    public List<StoryInfo> stories;
    public List<GalleryInfo> galleries;
    public List<SoundCollectionInfo> soundCollections;
    public List<TitleInfo> titles;
    public EventScoreInfo eventScore, closeEventScore;
    public List<EventScoreInfo> eventScores;
    public List<string> cardHistory;
    public List<OtherProfileInfo> recommendUsers;
    public SnsRecoverInfo snsRecoverInfo;
    public List<string> advertisementIds, gachaIds;
    public string inheritCode;
    public int adsCount;
    public string bingoId;
    public int bingoState;
    public List<MissionInfo> missions;
    public List<PurchaseBonusInfo> purchaseBonus;
}

public class RequestUserHome : RequestBase;

public class ResponseUserHome : ResponseBase
{
    public List<LoginBonusInfo> loginBonus;
    public int presentCount, noticeCount, friendReceiveCount;
    public List<NoticeInfo> notices;
    public List<StoryInfo> stories;
    public int serialLoginCount, scenarioVersion;
    public List<ChapterInfo> chapters;
    public List<MissionInfo> missions;
}

public class RequestUserModifyName : RequestBase
{
    public string name;
}

public class ResponseUserModifyName : ResponseBase
{
    public int state;
    public ProfileInfo profile;
}

public class RequestUserModifyComment : RequestBase
{
    public string comment;
}

public class ResponseUserModifyComment : ResponseBase
{
    public int state;
    public ProfileInfo profile;
}

public class RequestUserModifyBirthday : RequestBase
{
    public int birthYear, birthMonth;
}

public class ResponseUserModifyBirthday : ResponseBase
{
    public ProfileInfo profile;
}

public class RequestUserModifyStep : RequestBase
{
    public int stepId;
    public string initCardSetId;
}

public class ResponseUserModifyStep : ResponseBase
{
    public string tutorialFlag;
    public ProfileInfo profile;
    public List<CardInfo> cards;
    public List<TeamInfo> teams;
}

public class RequestUserRegisterInherit : RequestBase
{
    public string inheritPassword;
}

public class ResponseUserRegisterInherit : ResponseBase
{
    public string inheritCode;
    public long expireTime;
    public List<MissionInfo> missions;
}

public class RequestUserRegisterNoticeState : RequestBase
{
    public List<int> noticeIds;
}

public class ResponseUserRegisterNoticeState : ResponseBase
{
    public int noticeCount;
}

public class RequestUserSnsRecoverStamina : RequestBase
{
    public int snsType;
}

public class ResponseUserSnsRecoverStamina : ResponseBase
{
    public ResourceInfo resource;
    public SnsRecoverInfo snsRecoverInfo;
}

public class RequestUserBingoStatus : RequestBase;

public class ResponseUserBingoStatus : ResponseBase
{
    public List<BingoState> bingoStates;
    public string bingoId;
    public int bingoState;
}

public class RequestUserBingoReset : RequestBase;

public class ResponseUserBingoReset : ResponseBase
{
    public List<BingoState> bingoStates;
    public string bingoId;
    public int bingoState;
}

public class RequestUserRegisterChapterState : RequestBase
{
    public List<string> chapterIds;
}

public class ResponseUserRegisterChapterState : ResponseBase
{
    public List<ChapterInfo> chapters;
}
