using System.Collections;
using net;

namespace Velmira;

/// <summary>What the play did for an event, on a screen of its own.</summary>
public partial class SceneGameResult
{
    public OrnamentCollection OrnamentRoot;
    public GatherResult GatherResultRoot;

    bool ornamentOk;

    public void PushOrnamentOK()
    {
        ornamentOk = true;
        Common.PlaySe("SE_OK");
    }

    IEnumerator ShowOrnaments()
    {
        string eventId = m_pazzle_mana == null ? "" : m_pazzle_mana.CollectionId;
        var board = Master?.masterEventCollectionReward?.Find(row => row.event_id == eventId);
        if (board == null || m_user_collection_event_info is not { } own || !Ornaments.Any(box => IsNeeded(box.ItemId, board, own)))
            yield break;
        yield return WaitTap();
        yield return ScreenMain.Cover();
        OrnamentRoot.Self.SetActive(true);
        OrnamentRoot.ShowOrnamentResult(eventId, m_event_items, own);
        while (!ornamentOk)
            yield return null;
    }

    /// <summary>Whether the ornament's place on the board was not full before the play.</summary>
    static bool IsNeeded(string itemId, MasterEventCollectionReward board, UserCollectionEventInfo own)
    {
        const int JustFilled = 1;
        var part = Master!.masterEventCollectionRewardParts?.Find(row => row.event_collection_reward_id == board.id && row.item_id == itemId);
        return part != null
            && own.userCollectionParts?.Find(state => state.eventCollectionRewardPartsId == part.id) is { state: <= JustFilled };
    }

    IEnumerator ShowGatherResult()
    {
        if (!m_success || (!isHighScoreGather && gatherEvent.TotalPoint <= 0))
        {
            Common.PlaySe("SE_OK");
            Log.Line("GatherResult Skip Finish! Move Phase.SCENARIO_OPEN");
            yield break;
        }
        yield return WaitTap();
        yield return ScreenMain.Cover();
        GatherResultRoot.Self.SetActive(true);
        var (total, before) = isHighScoreGather
            ? (UserPrefs.Instance.User.TotalScoreAttackPoint, preHighScorePoint)
            : (gatherBonusPoint, preGatherBonusPoint ?? 0);
        // What a full card box has sent to the present box is no reward of the event.
        var rewards = presentInfo.FindAll(present => present.title != m_master_stage?.name);
        GatherResultRoot.ShowGatherResult(gatherEventId, isHighScoreGather, gatherEvent, rewards, total, before);
        while (!GatherResultRoot.IsEnd)
            yield return null;
        Log.Line("GatherResult Finish! Move Phase.DIRECT_END");
    }
}
