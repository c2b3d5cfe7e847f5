using net;

namespace Velmira;

/// <summary>Dialog that thanks the player for voting, and lists the presents if there are any.</summary>
public class VoteResult : Component
{
    public SceneObject ResultRoot;
    public Label ResultText;

    VoteMain voteMain;

    protected override void OnCreate() => voteMain = Get<VoteMain>();

    public static string FormatMessage(int message, VoteMain vote) => WebMasterData.Instance.GetMessage(message)
        .Replace("{0}", vote.SelectEntry.Candidate.name).Replace("{1}", vote.VoteTicketCnt.ToString());

    public void OnHud(List<PresentInfo>? presents)
    {
        // Skip presents of types that this version of the game doesn't support.
        string names = string.Concat((presents ?? [])
            .Where(static present => present.itemType is ItemKind.Item or ItemKind.SkillItem or ItemKind.Card or ItemKind.EventItem)
            .Select(static present => PresentBanner.GetPresentName(present) + "\n"));
        ResultText.Text = names == ""
            ? FormatMessage(MessageId.Voted, voteMain)
            : WebMasterData.Instance.GetMessage(MessageId.VoteThanks).Replace("{0}", names);
        voteMain.Show(VoteMain.ModeT.Result);
    }

    public void OnClickOk() => voteMain.ContinueAfterDelay("SE_OK", voteMain.CloseResult);
}
