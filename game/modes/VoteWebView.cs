namespace Velmira;

/// <summary>Panel for the web page with details about the vote.</summary>
public class VoteWebView : WebPagePanel
{
    VoteMain voteMain;
    bool wasVoting;

    protected override float CloseDelay => TapDelay.Normal;

    protected override void OnCreate()
    {
        base.OnCreate();
        voteMain = Get<VoteMain>();
    }

    protected override void OnStart() => Init();

    public void OnHud(string vote_id)
    {
        wasVoting = voteMain.VotingRoot.Active;
        voteMain.Show(VoteMain.ModeT.Webview);
        OpenPage($"{vosk.Web.GetBaseUrl()}/information/vote_detail?voteId={vote_id}");
    }

    protected override void OnPageClosed() => voteMain.Show(wasVoting ? VoteMain.ModeT.Voting : VoteMain.ModeT.EntrySelect);
}
