namespace Velmira;

/// <summary>Panel for the web pages with an event's rules and rewards.</summary>
public class StoryWebView : StoryPanel
{
    public WebViewManager WebView;

    public override void SetEnable(bool enable)
    {
        base.SetEnable(enable);
        if (!enable)
            WebView.Close();
    }

    public override void MakeHud()
    {
        string page = Main.Mode is StoryMain.ModeT.SndCollectionRule or StoryMain.ModeT.ScoreAttackReward ? "event_reward" : "event_detail";
        WebView.Open($"{vosk.Web.GetBaseUrl()}/information/{page}?eventId={Episode.Event.id}");
    }

    public void OnClickBackButton() => Close("SE_OK");

    public void OnClickCloseButton() => Close("SE_CANCEL");

    protected override void OnFrame()
    {
        if (WebView.ErrorDialogActive && WebView.ErrorDialogClicked)
            Main.CloseFailedPage();
    }

    /// <summary>Closes the page. Does nothing until the page or its error dialog is open.</summary>
    void Close(string sound)
    {
        if (WebView.ViewActive || WebView.ErrorDialogActive)
            Main.ClosePanel(sound);
    }
}
