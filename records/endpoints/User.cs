using vosk;

namespace net;

[Endpoint("user/profile")]
public class RequestUserProfile : RequestBase;

public partial class ResponseUserProfile : ResponseBase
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

[Endpoint("user/home")]
public class RequestUserHome : RequestBase;

public partial class ResponseUserHome : ResponseBase
{
    /// <summary>Set only in the first response after a login.</summary>
    public List<LoginBonusInfo> loginBonus;
    public int presentCount, noticeCount, friendReceiveCount;
    public List<NoticeInfo> notices;
    public List<StoryInfo> stories;
    public int serialLoginCount, scenarioVersion;
    public List<ChapterInfo> chapters;
    public List<MissionInfo> missions;
}

[Endpoint("user/modify_name")]
public class RequestUserModifyName : RequestBase
{
    public string name;
}

public partial class ResponseUserModifyName : ResponseBase
{
    /// <summary>A <see cref="TextReviewResult"/>.</summary>
    public int state;
    public ProfileInfo profile;
}

[Endpoint("user/modify_comment")]
public class RequestUserModifyComment : RequestBase
{
    public string comment;
}

public partial class ResponseUserModifyComment : ResponseBase
{
    public int state;
    public ProfileInfo profile;
}

[Endpoint("user/modify_birthday")]
public class RequestUserModifyBirthday : RequestBase
{
    public int birthYear, birthMonth;
}

public partial class ResponseUserModifyBirthday : ResponseBase
{
    public ProfileInfo profile;
}

/// <summary>Saves the player's progress in the tutorial. Step 0 also selects the first cards.</summary>
[Endpoint("user/modify_step")]
public class RequestUserModifyStep : RequestBase
{
    public int stepId;
    public string initCardSetId;
}

public partial class ResponseUserModifyStep : ResponseBase
{
    public string tutorialFlag;
    public ProfileInfo profile;
    public List<CardInfo> cards;
    public List<TeamInfo> teams;
}

[Endpoint("user/register_inherit")]
public class RequestUserRegisterInherit : RequestBase
{
    public string inheritPassword;
}

public partial class ResponseUserRegisterInherit : ResponseBase
{
    public string inheritCode;
    public long expireTime;
    public List<MissionInfo> missions;
}

[Endpoint("user/register_notice_state")]
public class RequestUserRegisterNoticeState : RequestBase
{
    public List<int> noticeIds;
}

public partial class ResponseUserRegisterNoticeState : ResponseBase
{
    public int noticeCount;
}

[Endpoint("user/sns_recover_stamina")]
public class RequestUserSnsRecoverStamina : RequestBase
{
    /// <summary>An <see cref="SnsType"/>.</summary>
    public int snsType;
}

public partial class ResponseUserSnsRecoverStamina : ResponseBase
{
    public ResourceInfo resource;
    public SnsRecoverInfo snsRecoverInfo;
}

[Endpoint("user/bingo_status")]
public class RequestUserBingoStatus : RequestBase;

public partial class ResponseUserBingoStatus : ResponseBase
{
    public List<BingoState> bingoStates;
    public string bingoId;

    /// <summary>One of the card states in <see cref="BingoRules"/>.</summary>
    public int bingoState;
}

[Endpoint("user/bingo_reset")]
public class RequestUserBingoReset : RequestBase;

public partial class ResponseUserBingoReset : ResponseBase
{
    public List<BingoState> bingoStates;
    public string bingoId;
    public int bingoState;
}

/// <summary>Marks chapters as read. Without any ids, it only requests the state of all chapters.</summary>
[Endpoint("user/register_chapter_state")]
public class RequestUserRegisterChapterState : RequestBase
{
    public List<string> chapterIds;
}

public partial class ResponseUserRegisterChapterState : ResponseBase
{
    public List<ChapterInfo> chapters;
}
