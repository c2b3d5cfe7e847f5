namespace Velmira;

/// <summary>Base class for screens that open web pages on top of their own content.</summary>
public abstract class PageMain : ScreenMain
{
    public WebViewManager WebView;

    /// <param name="path">Path relative to <see cref="vosk.Web.GetWebBaseUrl"/>.</param>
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

    /// <summary>
    /// Shows or hides the web page. Screens override this to show a frame and to disable the controls behind it.
    /// </summary>
    protected virtual void SetPageVisible(bool on) => WebView.Self.SetActive(on);
}
