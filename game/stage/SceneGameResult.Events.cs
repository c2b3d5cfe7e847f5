using System.Collections;
using net;

namespace Velmira;

/// <summary>The part of the result screen that shows the event's result after the stage's.</summary>
public partial class SceneGameResult
{
    public OrnamentCollection OrnamentRoot;
    public GatherResult GatherResultRoot;

    bool isOrnamentResultClosed;

    public void PushOrnamentOK()
    {
        isOrnamentResultClosed = true;
        Common.PlaySe("SE_OK");
    }

    IEnumerator ShowOrnaments()
    {
        string eventId = pazzleManager == null ? "" : pazzleManager.CollectionId;
        var board = Master?.masterEventCollectionReward?.Find(row => row.event_id == eventId);
        if (board == null || ornamentProgress is not { } progress)
            yield break;

        bool hasNewProgress = CollectedOrnaments.Any(box => WasIncompleteBeforeStage(box.ItemId, board, progress));
        if (!hasNewProgress)
            yield break;

        yield return WaitForTap();
        yield return ScreenMain.FadeToBlack();
        OrnamentRoot.Self.SetActive(true);
        OrnamentRoot.ShowOrnamentResult(eventId, OrnamentItems, progress);

        while (!isOrnamentResultClosed)
            yield return null;
    }

    /// <summary>Returns whether the ornament was still missing from the board before the stage.</summary>
    static bool WasIncompleteBeforeStage(string itemId, MasterEventCollectionReward board, UserCollectionEventInfo progress)
    {
        var part = Master!.masterEventCollectionRewardParts?.Find(row => row.event_collection_reward_id == board.id && row.item_id == itemId);
        if (part == null)
            return false;
        var partProgress = progress.userCollectionParts?.Find(state => state.eventCollectionRewardPartsId == part.id);
        return partProgress is { state: OrnamentState.Incomplete or OrnamentState.JustCompleted };
    }

    IEnumerator ShowGatherResult()
    {
        bool hasPoints = isHighScoreGather || gatherEvent.TotalPoint > 0;
        if (!isCleared || !hasPoints)
        {
            // There is no event result to show. The sound signals that the player can now tap to leave.
            Common.PlaySe("SE_OK");
            Log.Line("GatherResult Skip Finish! Move Phase.SCENARIO_OPEN");
            yield break;
        }

        yield return WaitForTap();
        yield return ScreenMain.FadeToBlack();
        GatherResultRoot.Self.SetActive(true);

        int points = isHighScoreGather ? UserPrefs.Instance.User.TotalScoreAttackPoint : gatherPoint;
        int previousPoints = isHighScoreGather ? previousScoreAttackPoint : previousGatherPoints ?? 0;
        var eventRewards = presents.FindAll(IsEventReward);
        GatherResultRoot.ShowGatherResult(gatherEventId, isHighScoreGather, gatherEvent, eventRewards, points, previousPoints);

        while (!GatherResultRoot.IsEnd)
            yield return null;
        Log.Line("GatherResult Finish! Move Phase.DIRECT_END");
    }

    /// <summary>
    /// Returns whether the present is a reward of the event. The others are cards from the stage that didn't fit into
    /// the card box. Their title is the stage's name.
    /// </summary>
    bool IsEventReward(PresentInfo present) => present.title != stageData?.name;
}
