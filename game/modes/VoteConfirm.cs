using System.Collections;
using net;

namespace Velmira;

/// <summary>Dialog that asks for confirmation before the player spends tickets on a vote.</summary>
public class VoteConfirm : ScreenBase
{
    public SceneObject ConfirmRoot;
    public Label ConfirmText;

    public Label TicketName;

    /// <summary>Number of tickets before and after the vote.</summary>
    public Label TicketCount;

    VoteMain voteMain;
    bool isSending;

    protected override bool IsBusy => isSending;

    protected override void OnCreate() => voteMain = Get<VoteMain>();

    public void OnHud()
    {
        int before = VoteData.TicketCnt;
        ConfirmText.Text = VoteResult.FormatMessage(MessageId.ConfirmVote, voteMain);
        TicketName.Text = WebMasterData.Instance.GetItemName(VoteData.Vote!.cost_item_id) + " 保有数";
        TicketCount.Text = StonePayment.FormatBalanceChange(before, before - voteMain.VoteTicketCnt);
        voteMain.Show(VoteMain.ModeT.Confirm);
    }

    public void OnClickCancel()
    {
        if (!isSending)
            voteMain.ContinueAfterDelay("SE_CANCEL", voteMain.ShowVotePanel);
    }

    public void OnClickDecision()
    {
        if (!isSending)
            voteMain.ContinueAfterDelay("SE_OK", SendOrReload);
    }

    void SendOrReload()
    {
        if (!voteMain.ReloadIfOutdated())
            StartRoutine(Send());
    }

    IEnumerator Send()
    {
        isSending = true;
        List<PresentInfo> presents = [];

        yield return RequestRoutine.Send<ResponseVoteVoteCandidate>(
            callback => WebAPI.VoteVoteCandidate(callback, voteMain.SelectEntry.Candidate.id, voteMain.VoteTicketCnt), response =>
            {
                UserPrefs.Instance.WebSetResourceInfo(response.resource);
                UserPrefs.Instance.WebModifyItemInfo(response.items);
                UserPrefs.Instance.UpdatePresentCount(response.presentCount);
                VoteData.UpdateVoteCount(voteMain.SelectEntry, voteMain.VoteTicketCnt, response.voteInfo);
                presents = response.presents;
            });

        isSending = false;
        Get<VoteResult>().OnHud(presents);
    }
}
