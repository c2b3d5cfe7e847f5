using System.Collections;
using net;

namespace Velmira;

/// <summary>What the result asks the server.</summary>
public partial class SceneGameResult
{
    const int Completed = 1, TutorialStageCount = 3;

    /// <summary>What the boxes hold when the stage was not cleared.</summary>
    List<RewardInfo> failureRewards = [];

    List<CollectionEventItemInfo> ornamentItems = [];

    /// <summary>The player's points in the gather event, before and after the play.</summary>
    int? previousGatherPoint;

    int gatherPoint;

    /// <summary>The player's points in the score attack before the play.</summary>
    int previousScoreAttackPoint;

    int previousRank;
    int currentRank;
    bool isReportingStep;
    bool isNewRecord;

    /// <summary>A picture and a record of which the play won a piece.</summary>
    GalleryInfo? pictureWithNewPiece;

    SoundCollectionInfo? recordWithNewPiece;
    UserCollectionEventInfo? ornamentProgress;
    List<PresentInfo> presents = [];
    List<RewardInfo> clearRankRewards = [];

    /// <summary>
    /// Reports the play; the answer opens the curtain. A request that is sent again is the same to the letter, so that the
    /// server books the play once. The points before the play are asked for once, as they are gone afterwards.
    /// </summary>
    public void RequestPazzleResult()
    {
        if (!SceneGame.IsServerConnect())
            ShowSampleResult();
        else if (isGather && previousGatherPoint == null)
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
        previousGatherPoint = response.userGatherRanking?.gatherPoint ?? 0;
        SendPazzleResult();
    }

    void SendPazzleResult()
    {
        var start = PazzleEntrance.ServerParam;
        var friendRewards = start?.friendRewards ?? [];
        bool isTutorial = PazzleData.TutorialNum >= 1;
        bool gotDramaReward = start?.friendRewards != null && rewardIndexes.Contains(friendRewards.Count);
        List<RewardInfo> rewards = [.. rewardIndexes.Where(num => num < friendRewards.Count).Select(num => friendRewards[num])];

        failureRewards = [.. rewardIndexes.Where(num => num <= friendRewards.Count).Select(GetRewardInfo).OfType<RewardInfo>()];
        if (isRhythmPerfect && start?.perfectReward != null)
            failureRewards.Add(start.perfectReward);
        ornamentItems = collectionItems.ConvertAll(static box => new CollectionEventItemInfo { itemId = box.ItemId, count = box.ItemNum });

        var request = new RequestStoryPuzzleResult
        {
            gameId = SceneGame.GameId, endState = Completed,
            likePoint = TotalScore, ageageCoin = earnedCoins, initialLikePoint = initialTeamScore,
            isPerfect = isRhythmPerfect ? 1 : 0, isDorama = gotDramaReward && !isTutorial ? 1 : 0,
            rewards = rewards,
            collectionEventItems = ornamentItems,
            gatherRankingEventBonusPoint = gatherEvent.BonusPoint,
            gatherRankingEventPanelCount = gatherEvent.PieceCnt,
            gatherRankingEventItem = [.. gatherEvent.Items.Select(static item => new GatherRankingEventItemInfo { itemId = item.Id, count = item.Cnt })],
        };
        if (!isTutorial)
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
        var friendRewards = start?.friendRewards ?? [];
        return num == friendRewards.Count ? start?.doramaReward : friendRewards.ElementAtOrDefault(num) ?? start?.perfectReward;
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
        pictureWithNewPiece = response.galleries?.Find(static gallery => gallery.partsStates?.Contains(1) == true);
        recordWithNewPiece = response.soundCollections?.FirstOrDefault();
        if (recordWithNewPiece != null)
            Log.Line($"ResponsePazzleResult()soundCollections id={recordWithNewPiece.soundCollectionId}");
        ornamentProgress = response.userCollection;
        clearRankRewards = response.rankUpRewards ?? [];
        presents = response.presents ?? [];
        gatherPoint = response.userGatherRanking?.gatherPoint ?? 0;
        previousRank = prefs.User.Resource.rank;
        previousScoreAttackPoint = prefs.User.TotalScoreAttackPoint;
        int coins = Math.Max((response.resource?.ageageCoin ?? 0) - prefs.User.Resource.ageageCoin, 0);

        CharacterData.Instance.AddCardInfo(response.cards);
        prefs.ApplyPuzzleResult(response);
        prefs.User.bingoState = response.bingoState;
        if (response.totalScoreAttackPoint > 0)
        {
            prefs.User.TotalScoreAttackPoint = response.totalScoreAttackPoint;
            Log.Line($"HighScorePoint: old={previousScoreAttackPoint} new {response.totalScoreAttackPoint}");
        }
        currentRank = prefs.User.Resource.rank;

        isNewRecord = success && HasRankScores && response.likePoint > PazzleEntranceStage.CurrentlyHighScore;
        SpAttack.SetActive(PazzleData.SpattackRate > 1);
        var rewards = (success ? response.rewards : failureRewards) ?? [];
        Log.Line($"ResultAPI:{(success ? "Response reward" : " failureReward")} cnt={rewards.Count}");
        SetupResult(success, response.clearRank, response.likePoint, coins, PazzleData.ClearExp, rewards);
    }

    bool HasRankScores => stageData is { } row
        && (row.rank_c_like_point | row.rank_b_like_point | row.rank_a_like_point | row.rank_s_like_point) != 0;

    // After the rewards

    /// <summary>The tutorial goes on once one of its stages was played.</summary>
    IEnumerator ReportTutorialStep()
    {
        if (tutorialStep is < 1 or > TutorialStageCount)
            yield break;
        if (SceneGame.IsServerConnect())
            RequestTutorialStep();
        else
            UserPrefs.Instance.User.Profile.stepId = tutorialStep;
        while (isReportingStep)
            yield return null;
    }

    void RequestTutorialStep()
    {
        isReportingStep = true;
        WebAPI.UserModifyStep(ResponseTutorialStep, tutorialStep, "");
    }

    void ResponseTutorialStep(ResponseUserModifyStep response, int error)
    {
        if (error != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(RequestTutorialStep);
            return;
        }
        UserPrefs.Instance.WebSetProfileInfo(response.profile, false);
        isReportingStep = false;
    }
}
