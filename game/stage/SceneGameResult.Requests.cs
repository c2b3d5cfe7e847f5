using System.Collections;
using net;

namespace Velmira;

/// <summary>The part of the result screen that sends requests to the server.</summary>
public partial class SceneGameResult
{
    /// <summary>The rewards that the player collected in the stage. Shown in the boxes after a failure.</summary>
    List<RewardInfo> collectedRewards = [];

    /// <summary>The player's gather event points before the stage. Null until the server has sent them.</summary>
    int? previousGatherPoints;

    int gatherPoint;
    int previousScoreAttackPoint;
    int previousRank;
    int currentRank;
    bool isReportingStep;
    bool isNewHighScore;

    GalleryInfo? pictureWithNewPiece;
    SoundCollectionInfo? musicRecordWithNewPiece;
    UserCollectionEventInfo? ornamentProgress;
    List<PresentInfo> presents = [];
    List<RewardInfo> clearRankRewards = [];

    List<CollectionEventItemInfo> OrnamentItems =>
        collectionItems.ConvertAll(static box => new CollectionEventItemInfo { itemId = box.ItemId, count = box.ItemNum });

    /// <summary>Saves the result on this device, so that it counts even if the game is closed before sending it.</summary>
    public void SavePazzleResult()
    {
        if (SceneGame.IsServerConnect())
            UnsentResult.Save(CreateResultRequest());
    }

    /// <summary>
    /// Sends the result to the server and shows its response. In a gather event, requests the previous points first,
    /// because the result changes them.
    /// </summary>
    public void RequestPazzleResult()
    {
        // Replaces the result from before the song, which doesn't include the rhythm bonus.
        SavePazzleResult();

        if (!SceneGame.IsServerConnect())
            ShowSampleResult();
        else if (isGather && previousGatherPoints == null)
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

        previousGatherPoints = response.userGatherRanking?.gatherPoint ?? 0;
        SendPazzleResult();
    }

    /// <summary>
    /// Sends the result. A retry sends exactly the same data, so that the server counts the stage only once.
    /// </summary>
    void SendPazzleResult()
    {
        collectedRewards = GetCollectedRewards();
        WebAPI.StoryPuzzleResult(ResponsePazzleResult, CreateResultRequest());
    }

    /// <summary>Returns the rewards collected on the board and, if every note was hit, in the rhythm game.</summary>
    List<RewardInfo> GetCollectedRewards()
    {
        var start = PazzleEntrance.ServerParam;
        List<RewardInfo> rewards = [];

        // On the board, the stage drama's reward has the highest index.
        int dramaRewardIndex = start?.friendRewards?.Count ?? 0;
        foreach (int index in rewardIndexes)
        {
            bool isFromBoard = index <= dramaRewardIndex;
            if (isFromBoard && GetRewardInfo(index) is { } reward)
                rewards.Add(reward);
        }

        if (isRhythmPerfect && start?.perfectReward != null)
            rewards.Add(start.perfectReward);
        return rewards;
    }

    RequestStoryPuzzleResult CreateResultRequest()
    {
        List<RewardInfo> rewards = [];
        bool gotDramaReward = false;
        if (PazzleEntrance.ServerParam?.friendRewards is { } friendRewards)
        {
            int dramaRewardIndex = friendRewards.Count;
            rewards = [.. rewardIndexes.Where(index => index < dramaRewardIndex).Select(index => friendRewards[index])];
            gotDramaReward = rewardIndexes.Contains(dramaRewardIndex);
        }

        List<GatherRankingEventItemInfo> gatherItems =
            [.. gatherEvent.Items.Select(static item => new GatherRankingEventItemInfo { itemId = item.Id, count = item.Cnt })];
        bool isTutorial = PazzleData.TutorialNum >= 1;
        bool reportsDrama = gotDramaReward && !isTutorial;

        var request = new RequestStoryPuzzleResult
        {
            gameId = SceneGame.GameId, endState = EndState.Finished,
            likePoint = TotalScore, ageageCoin = earnedCoins, initialLikePoint = initialTeamScore,
            isPerfect = isRhythmPerfect ? 1 : 0, isDorama = reportsDrama ? 1 : 0,
            rewards = rewards,
            collectionEventItems = OrnamentItems,
            gatherRankingEventBonusPoint = gatherEvent.BonusPoint,
            gatherRankingEventPanelCount = gatherEvent.PieceCnt,
            gatherRankingEventItem = gatherItems,
        };

        if (!isTutorial)
        {
            request.skillCount = skillCount;
            request.doramaCount = doramaCount;
            request.penlightCount = penlightCount;
            request.goldPieceCount = goldPieceCount;
            request.reinbowPieceCount = reinbowPieceCount;
        }

        return request;
    }

    /// <summary>
    /// Returns the reward with the given index. The supporters' rewards come first, followed by the stage drama's
    /// reward. All other indexes stand for the reward for hitting every note in the rhythm game.
    /// </summary>
    public static RewardInfo? GetRewardInfo(int num)
    {
        var start = PazzleEntrance.ServerParam;
        var friendRewards = start?.friendRewards ?? [];
        bool isFriendReward = num >= 0 && num < friendRewards.Count;
        if (isFriendReward)
            return friendRewards[num];

        bool isDramaReward = num == friendRewards.Count;
        return isDramaReward ? start?.doramaReward : start?.perfectReward;
    }

    void ResponsePazzleResult(ResponseStoryPuzzleResult response, int error)
    {
        if (error != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(SendPazzleResult);
            return;
        }

        UnsentResult.Delete();
        if (response.recommendUsers != null)
            FriendData.SetFriendListFromResponse(response.recommendUsers);

        // This compares the response with the player's old balance, so do it before the update.
        int receivedCoins = GetReceivedCoins(response);
        StoreRewards(response);
        UpdatePlayer(response);
        ShowResponse(response, receivedCoins);
    }

    static int GetReceivedCoins(ResponseStoryPuzzleResult response)
    {
        int previousCoins = UserPrefs.Instance.User.Resource.ageageCoin;
        int currentCoins = response.resource?.ageageCoin ?? 0;
        return Math.Max(currentCoins - previousCoins, 0);
    }

    void ShowResponse(ResponseStoryPuzzleResult response, int receivedCoins)
    {
        const int NotCleared = 0;
        bool success = response.state != NotCleared;
        isNewHighScore = success && HasRankScores && response.likePoint > PazzleEntranceStage.CurrentlyHighScore;
        SpAttack.SetActive(PazzleData.SpattackRate > 1);
        SpAttack.GetInChildren<Label>(includeHidden: true).Text = $"特別カードで\n♥が{PazzleData.SpattackRate:0.##}ばい！";

        var rewards = (success ? response.rewards : collectedRewards) ?? [];
        Log.Line($"ResultAPI:{(success ? "Response reward" : " failureReward")} cnt={rewards.Count}");
        SetupResult(success, response.clearRank, response.likePoint, receivedCoins, PazzleData.ClearExp, rewards);
    }

    /// <summary>Stores the rewards and event results that are shown later.</summary>
    void StoreRewards(ResponseStoryPuzzleResult response)
    {
        pictureWithNewPiece = response.galleries?.Find(static gallery => gallery.partsStates?.Contains((int)PanelState.New) == true);
        musicRecordWithNewPiece = response.soundCollections?.FirstOrDefault();
        if (musicRecordWithNewPiece != null)
            Log.Line($"ResponsePazzleResult()soundCollections id={musicRecordWithNewPiece.soundCollectionId}");

        ornamentProgress = response.userCollection;
        clearRankRewards = response.rankUpRewards ?? [];
        presents = response.presents ?? [];
        gatherPoint = response.userGatherRanking?.gatherPoint ?? 0;
    }

    void UpdatePlayer(ResponseStoryPuzzleResult response)
    {
        var prefs = UserPrefs.Instance;
        previousRank = prefs.User.Resource.rank;
        previousScoreAttackPoint = prefs.User.TotalScoreAttackPoint;

        CharacterData.Instance.AddCardInfo(response.cards);
        prefs.ApplyPuzzleResult(response);
        prefs.User.bingoState = response.bingoState;

        if (response.totalScoreAttackPoint > 0)
        {
            prefs.User.TotalScoreAttackPoint = response.totalScoreAttackPoint;
            Log.Line($"HighScorePoint: old={previousScoreAttackPoint} new {response.totalScoreAttackPoint}");
        }

        currentRank = prefs.User.Resource.rank;
    }

    bool HasRankScores => stageData != null && stageData.RankScores().Any(static score => score != 0);

    // Tutorial

    /// <summary>Saves the tutorial step if this was a tutorial stage.</summary>
    IEnumerator ReportTutorialStep()
    {
        if (tutorialStep is < 1 or > Tutorial.StepCount)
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

        UserPrefs.Instance.WebSetProfileInfo(response.profile, reset_title_id: false);
        isReportingStep = false;
    }
}
