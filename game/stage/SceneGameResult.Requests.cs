using System.Collections;
using net;

namespace Velmira;

/// <summary>What the result asks the server.</summary>
public partial class SceneGameResult
{
    const int PlayedToTheEnd = 1, TutorialSteps = 3;

    /// <summary>What the boxes hold when the stage was not cleared.</summary>
    List<RewardInfo> failureReward = [];

    List<CollectionEventItemInfo> m_event_items = [];

    /// <summary>The player's points in the gather event, before and after the play.</summary>
    int? preGatherBonusPoint;

    int gatherBonusPoint;

    /// <summary>The player's points in the score attack before the play.</summary>
    int preHighScorePoint;

    int m_rank_from;
    int m_rank_to;
    bool m_web_request;
    bool m_new_record;

    /// <summary>A picture and a record of which the play won a piece.</summary>
    GalleryInfo? m_get_gallery;

    SoundCollectionInfo? m_get_sound;
    UserCollectionEventInfo? m_user_collection_event_info;
    List<PresentInfo> presentInfo = [];
    List<RewardInfo> m_get_rankup_reward = [];

    /// <summary>
    /// Reports the play; the answer opens the curtain. A request that is sent again is the same to the letter, so that the
    /// server books the play once. The points before the play are asked for once, as they are gone afterwards.
    /// </summary>
    public void RequestPazzleResult()
    {
        if (!SceneGame.IsServerConnect())
            ShowSampleResult();
        else if (isGather && preGatherBonusPoint == null)
            WebAPI.EventGatherRankingEventStatus(ResponseEventGatherRankingEventStatus, gatherEventId);
        else
            SendPazzleResult();
    }

    void ResponseEventGatherRankingEventStatus(ResponseEventGatherRankingEventStatus response, int error)
    {
        if (error != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(RequestPazzleResult);
            return;
        }
        preGatherBonusPoint = response.userGatherRanking?.gatherPoint ?? 0;
        SendPazzleResult();
    }

    void SendPazzleResult()
    {
        var start = PazzleEntrance.ServerParam;
        var promised = start?.friendRewards ?? [];
        bool tutorial = PazzleData.TutorialNum >= 1;
        bool dorama = start?.friendRewards != null && m_present_get_num.Contains(promised.Count);
        List<RewardInfo> rewards = [.. m_present_get_num.Where(num => num < promised.Count).Select(num => promised[num])];

        failureReward = [.. m_present_get_num.Where(num => num <= promised.Count).Select(GetRewardInfo).OfType<RewardInfo>()];
        if (m_perfect && start?.perfectReward != null)
            failureReward.Add(start.perfectReward);
        m_event_items = m_collection_item_get.ConvertAll(static box => new CollectionEventItemInfo { itemId = box.ItemId, count = box.ItemNum });

        var request = new RequestStoryPuzzleResult
        {
            gameId = SceneGame.GameId, endState = PlayedToTheEnd,
            likePoint = TotalScore, ageageCoin = m_coin, initialLikePoint = initialTeamScore,
            isPerfect = m_perfect ? 1 : 0, isDorama = dorama && !tutorial ? 1 : 0,
            rewards = rewards,
            collectionEventItems = m_event_items,
            gatherRankingEventBonusPoint = gatherEvent.BonusPoint,
            gatherRankingEventPanelCount = gatherEvent.PieceCnt,
            gatherRankingEventItem = [.. gatherEvent.Items.Select(static item => new GatherRankingEventItemInfo { itemId = item.Id, count = item.Cnt })],
        };
        if (!tutorial)
        {
            (request.skillCount, request.doramaCount, request.penlightCount) = (skillCount, doramaCount, penlightCount);
            (request.goldPieceCount, request.reinbowPieceCount) = (goldPieceCount, reinbowPieceCount);
        }
        WebAPI.StoryPuzzleResult(ResponsePazzleResult, request);
    }

    /// <summary>What the start promised: the supporters' rewards, then the stage drama's; any other number is the perfect play's.</summary>
    public static RewardInfo? GetRewardInfo(int num)
    {
        var start = PazzleEntrance.ServerParam;
        var friends = start?.friendRewards ?? [];
        return num == friends.Count ? start?.doramaReward : friends.ElementAtOrDefault(num) ?? start?.perfectReward;
    }

    void ResponsePazzleResult(ResponseStoryPuzzleResult response, int error)
    {
        if (error != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(SendPazzleResult);
            return;
        }
        var prefs = UserPrefs.Instance;
        bool success = response.state != 0;
        if (response.recommendUsers != null)
            FriendData.SetFriendListFromResponse(response.recommendUsers);
        m_get_gallery = response.galleries?.Find(static gallery => gallery.partsStates?.Contains(1) == true);
        m_get_sound = response.soundCollections?.FirstOrDefault();
        if (m_get_sound != null)
            Log.Line($"ResponsePazzleResult()soundCollections id={m_get_sound.soundCollectionId}");
        m_user_collection_event_info = response.userCollection;
        m_get_rankup_reward = response.rankUpRewards ?? [];
        presentInfo = response.presents ?? [];
        gatherBonusPoint = response.userGatherRanking?.gatherPoint ?? 0;
        m_rank_from = prefs.User.Resource.rank;
        preHighScorePoint = prefs.User.TotalScoreAttackPoint;
        int coins = Math.Max((response.resource?.ageageCoin ?? 0) - prefs.User.Resource.ageageCoin, 0);

        CharacterData.Instance.AddCardInfo(response.cards);
        prefs.TakePuzzleResult(response);
        prefs.User.bingoState = response.bingoState;
        if (response.totalScoreAttackPoint > 0)
        {
            prefs.User.TotalScoreAttackPoint = response.totalScoreAttackPoint;
            Log.Line($"HighScorePoint: old={preHighScorePoint} new {response.totalScoreAttackPoint}");
        }
        m_rank_to = prefs.User.Resource.rank;

        m_new_record = success && HasRankScores && response.likePoint > PazzleEntranceStage.CurrentlyHighScore;
        SpAttack.SetActive(PazzleData.SpattackRate > 1);
        var rewards = (success ? response.rewards : failureReward) ?? [];
        Log.Line($"ResultAPI:{(success ? "Response reward" : " failureReward")} cnt={rewards.Count}");
        SetupResult(success, response.clearRank, response.likePoint, coins, PazzleData.ClearExp, rewards);
    }

    bool HasRankScores => m_master_stage is { } row
        && (row.rank_c_like_point | row.rank_b_like_point | row.rank_a_like_point | row.rank_s_like_point) != 0;

    // After the rewards

    /// <summary>The tutorial goes on once one of its stages was played.</summary>
    IEnumerator ReportTutorialStep()
    {
        if (m_user_step is < 1 or > TutorialSteps)
            yield break;
        if (SceneGame.IsServerConnect())
            RequestTutorialStep();
        else
            UserPrefs.Instance.User.Profile.stepId = m_user_step;
        while (m_web_request)
            yield return null;
    }

    void RequestTutorialStep()
    {
        m_web_request = true;
        WebAPI.UserModifyStep(ResponseTutorialStep, m_user_step, "");
    }

    void ResponseTutorialStep(ResponseUserModifyStep response, int error)
    {
        if (error != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(RequestTutorialStep);
            return;
        }
        UserPrefs.Instance.WebSetProfileInfo(response.profile, false);
        m_web_request = false;
    }
}
