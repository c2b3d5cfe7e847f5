using net;
using vosk;

namespace Velmira.Server;

/// <summary>
/// Requests about the player's own data: the full state, the home screen, the profile and the tutorial.
/// </summary>
static class Users
{
    /// <summary>Value of <see cref="TitleInfo.state"/> for titles that the player has earned.</summary>
    const int EarnedState = 1;

    const int MaxCommentLength = 40;

    public static ResponseUserProfile GetProfile(Player player, RequestUserProfile request)
    {
        ApplyDueChanges(player);
        PlayerState state = player.State;
        BingoCard bingo = Bingo.GetOrDealCard(player);
        var advertisements = player.Master.List.masterAdvertisement.Where(row => !LoginBonuses.IsCompleted(player, row.condition_value));

        return new ResponseUserProfile
        {
            mainTeamId = player.Profile.teamId,
            profile = player.Profile,
            resource = player.Resource,
            items = [.. state.Items.Select(item => new ItemInfo { itemId = item.Key, count = item.Value })],
            cards = state.Cards,
            cardHistory = state.CardHistory,
            teams = Teams.GetAll(player),
            stories = state.Stories,
            galleries = state.Galleries,
            soundCollections = state.SoundCollections,
            titles = [.. state.Titles.Prepend(TitleId.Default).Select(id => new TitleInfo { titleId = id, state = EarnedState })],
            eventScore = new EventScoreInfo { eventId = "" },
            closeEventScore = new EventScoreInfo { eventId = "" },
            eventScores = Events.GetScores(player),
            purchaseBonus = Purchases.GetBonuses(player),
            recommendUsers = Friends.GetRecommended(player),
            snsRecoverInfo = state.SnsRecover,
            advertisementIds = [.. advertisements.Select(row => row.id)],
            adsCount = state.VideoAdsToday,
            bingoId = bingo.Id,
            bingoState = bingo.State,
            gachaIds = Gacha.GetAvailableIds(player),
            inheritCode = AccountTransfers.GetCode(player),
            missions = Missions.GetAll(player),
        };
    }

    public static ResponseUserHome GetHome(Player player, RequestUserHome request)
    {
        // A new day's login bonuses and daily missions require a login. This error makes the game announce the new day
        // and log in again.
        if (JapanTime.IsNewDay(player.State.LoginDay, player.World.Today))
            throw new RequestException(SystemErrorCode.INVALID_LOGIN_DIFFERENT_DAY);

        ApplyDueChanges(player);
        List<LoginBonusInfo> bonuses = player.State.NewLoginBonuses;
        player.State.NewLoginBonuses = [];
        List<NoticeInfo> notices = NewsBoard.GetAll(player);

        return new ResponseUserHome
        {
            loginBonus = bonuses, serialLoginCount = player.State.ConsecutiveLogins,
            presentCount = player.State.Presents.Count, friendReceiveCount = Friends.UpdateAndCountReceivedRequests(player),
            notices = notices, noticeCount = notices.Count(notice => notice.isRead == 0),
            stories = player.State.Stories, chapters = Chapters.GetAll(player), scenarioVersion = player.World.Content.ScenarioVersion,
            missions = Missions.GetChanged(player),
        };
    }

    /// <summary>
    /// Unlocks new stages, and gives the rewards for events that have ended and for ranks whose goals are lower now.
    /// </summary>
    static void ApplyDueChanges(Player player)
    {
        Stages.OpenNewStages(player);
        StagePlay.UpdateClearRanks(player);
        EventRankings.GiveRewards(player);
    }

    public static ResponseUserModifyName ModifyName(Player player, RequestUserModifyName request)
    {
        string? name = PlayerName.Validate(request.name);
        if (name != null)
            player.Profile.name = name;

        return new ResponseUserModifyName { state = name == null ? TextReviewResult.Rejected : TextReviewResult.Accepted, profile = player.Profile };
    }

    /// <summary>Changes the comment that friends see below the player's name. Line breaks aren't allowed.</summary>
    public static ResponseUserModifyComment ModifyComment(Player player, RequestUserModifyComment request)
    {
        string comment = request.comment?.Trim() ?? "";
        bool isAllowed = comment.Length <= MaxCommentLength && !comment.Any(char.IsControl);
        if (isAllowed)
            player.Profile.comment = comment;

        return new ResponseUserModifyComment { state = isAllowed ? TextReviewResult.Accepted : TextReviewResult.Rejected, profile = player.Profile };
    }

    public static ResponseUserModifyBirthday ModifyBirthday(Player player, RequestUserModifyBirthday request)
    {
        if (!InputRules.IsBirthDate(request.birthYear, request.birthMonth))
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);
        player.Profile.birthYear = request.birthYear;
        player.Profile.birthMonth = request.birthMonth;
        return new ResponseUserModifyBirthday { profile = player.Profile };
    }

    /// <summary>Advances the tutorial by one step. Step 0 gives the starter set that the player has chosen.</summary>
    public static ResponseUserModifyStep SetTutorialStep(Player player, RequestUserModifyStep request)
    {
        ProfileInfo profile = player.Profile;
        bool isChoosingCards = request.stepId == 0 && profile.stepId == 0;
        bool isNextStep = request.stepId == profile.stepId + 1 && request.stepId <= Tutorial.StepCount;

        if (isChoosingCards)
        {
            if (player.State.Cards.Count == 0)
                NewPlayer.GiveStarterCards(player, request.initCardSetId ?? "");
        }
        else if (isNextStep)
        {
            profile.stepId = request.stepId;
            Stages.OpenNewStages(player);
        }
        else if (request.stepId != profile.stepId)
        {
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);
        }

        return new ResponseUserModifyStep { profile = profile, cards = player.State.Cards, teams = Teams.GetAll(player) };
    }

    /// <summary>Gives stamina for sharing the game on social media. Has a cooldown.</summary>
    public static ResponseUserSnsRecoverStamina RecoverStaminaForSharing(Player player, RequestUserSnsRecoverStamina request)
    {
        SnsRecoverInfo recovery = player.State.SnsRecover;
        int waitTime = player.Master.GetSetting("sns_recover_second", 0);
        int points = player.Master.GetSetting("sns_recover_point", 0);

        // If the clock was set back, don't make the player wait until it reaches the old time again.
        bool wasClockSetBack = recovery.recoverAt > player.World.Now;
        if (wasClockSetBack)
            recovery.recoverAt = 0;

        bool isValidType = request.snsType is >= SnsType.Post and <= SnsType.Mail;
        bool mustWait = player.World.Now < recovery.recoverAt + waitTime;
        if (points <= 0 || !isValidType || mustWait)
            throw new RequestException(SystemErrorCode.SNS_RECOVER_FAILED);

        Stamina.Add(player, points);
        recovery.count++;
        recovery.recoverAt = player.World.Now;
        return new ResponseUserSnsRecoverStamina { resource = player.Resource, snsRecoverInfo = recovery };
    }
}
