namespace Velmira;

/// <summary>What the screens that open web pages have in common: the page lies over the screen until it is closed.</summary>
public abstract class PageMain : ScreenMain
{
    public WebViewManager WebView;

    /// <param name="path">On the server that the configuration names.</param>
    protected void OpenPage(string path)
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        SetPageVisible(true);
        WebView.Open(vosk.Web.GetWebBaseUrl() + path);
    }

    protected void ClosePage()
    {
        if (busy)
            return;
        Common.PlaySe("SE_CANCEL");
        WebView.Close();
        SetPageVisible(false);
    }

    /// <summary>Shows or hides the page with its frame; what lies under it rests meanwhile.</summary>
    protected virtual void SetPageVisible(bool on) => WebView.Self.SetActive(on);
}
