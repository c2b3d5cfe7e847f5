namespace Velmira;

/// <summary>The server's page about the vote.</summary>
public class VoteWebView : Component
{
    public UiRoot UiRoot;
    public SceneObject Hud;

    /// <summary>The frame; it grows with the screen, as far as the marker at its head moves.</summary>
    public Sprite Dialog;
    public SceneObject[] AnchorObj = [];

    VoteMain voteMain;
    WebViewManager webView;

    protected override void OnCreate()
    {
        (voteMain, webView) = (Get<VoteMain>(), SceneObject.Find<WebViewManager>());
        var marker = Dialog.Self.Child(0).Child(0);
        float gap = (Dialog.Height / 2) - marker.Position.Y;
        foreach (var anchor in AnchorObj)
            Common.BringAnchorPosY(UiRoot, anchor);
        Dialog.Height = (int)(marker.Position.Y + gap) * 2;
    }

    protected override void OnStart() => webView.Init();

    public void OnHud(string vote_id)
    {
        voteMain.Show(VoteMain.ModeT.Webview);
        webView.Open($"{vosk.Web.GetBaseUrl()}/information/vote_detail?voteId={vote_id}");
    }

    protected override void OnFrame()
    {
        if (webView.ErrorDialogActive && webView.ErrorDialogClicked)
            Close();
    }

    public void OnClickBackButton() => Leave("SE_OK");

    public void OnClickCloseButton() => Leave("SE_CANCEL");

    /// <summary>There is nothing to close before the page is there.</summary>
    void Leave(string sound)
    {
        if (webView.ViewActive)
            voteMain.After(sound, Close);
    }

    void Close()
    {
        webView.Close();
        voteMain.Show(VoteMain.ModeT.EntrySelect);
    }
}
