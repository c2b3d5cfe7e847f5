using System.Collections;
using net;

namespace Velmira;

/// <summary>What the play did for an event, on a screen of its own.</summary>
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
        if (board == null || ornamentProgress is not { } progress || !CollectedOrnaments.Any(box => WasIncomplete(box.ItemId, board, progress)))
            yield break;
        yield return WaitForTap();
        yield return ScreenMain.FadeToBlack();
        OrnamentRoot.Self.SetActive(true);
        OrnamentRoot.ShowOrnamentResult(eventId, ornamentItems, progress);
        while (!isOrnamentResultClosed)
            yield return null;
    }

    /// <summary>Whether the ornament's place on the board was not full before the play.</summary>
    static bool WasIncomplete(string itemId, MasterEventCollectionReward board, UserCollectionEventInfo progress)
    {
        const int JustCompleted = 1;
        var part = Master!.masterEventCollectionRewardParts?.Find(row => row.event_collection_reward_id == board.id && row.item_id == itemId);
        return part != null
            && progress.userCollectionParts?.Find(state => state.eventCollectionRewardPartsId == part.id) is { state: <= JustCompleted };
    }

    IEnumerator ShowGatherResult()
    {
        if (!isCleared || (!isHighScoreGather && gatherEvent.TotalPoint <= 0))
        {
            Common.PlaySe("SE_OK");
            Log.Line("GatherResult Skip Finish! Move Phase.SCENARIO_OPEN");
            yield break;
        }
        yield return WaitForTap();
        yield return ScreenMain.FadeToBlack();
        GatherResultRoot.Self.SetActive(true);
        var (total, before) = isHighScoreGather
            ? (UserPrefs.Instance.User.TotalScoreAttackPoint, previousScoreAttackPoint)
            : (gatherPoint, previousGatherPoint ?? 0);
        // What a full card box has sent to the present box is no reward of the event.
        var rewards = presents.FindAll(present => present.title != stageData?.name);
        GatherResultRoot.ShowGatherResult(gatherEventId, isHighScoreGather, gatherEvent, rewards, total, before);
        while (!GatherResultRoot.IsEnd)
            yield return null;
        Log.Line("GatherResult Finish! Move Phase.DIRECT_END");
    }
}
