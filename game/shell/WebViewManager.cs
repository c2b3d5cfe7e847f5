using System.Collections;

namespace Velmira;

/// <summary>
/// Shows a web page inside a rectangle of a screen. While the network is away it shows a dialog instead; the
/// screen closes the page once <see cref="ErrorDialogClicked"/> is set.
/// </summary>
public class WebViewManager : Component
{
    const double TIMEOUT = 30;
    const double ReadyTimeout = 1;

    public UiRoot UiRoot;

    /// <summary>The upper left and the lower right corner of the page.</summary>
    public SceneObject[] ViewAnchor;

    WebView WebView;
    bool IsReady;
    bool DoneOpenReq;
    Routine? openRoutine;

    public bool ViewActive { get; private set; }

    public bool ErrorDialogActive { get; private set; }

    public bool ErrorDialogClicked { get; private set; }

    /// <summary>Gets ready for a page; also when the screen comes back to its page panel.</summary>
    public void Init()
    {
        Self.SetActive(true);
        Reset();
    }

    public void Open(string url)
    {
        DoneOpenReq = true;
        Log.Line($"OpenWebView({url})");
        openRoutine = StartRoutine(OpenPage(url));
    }

    public void Close()
    {
        // A page that was still on its way must not appear on a screen without a close button.
        StopRoutine(openRoutine!);
        Device.ShowActivityIndicator(false);
        if (WebView != null)
            WebView.Visible = false;
        Reset();
    }

    protected override void OnCreate()
    {
        foreach (var anchor in ViewAnchor)
            Common.BringAnchorPosY(UiRoot, anchor);
        WebView = Self.Add<WebView>();
        WebView.Message = message =>
        {
            if (message == "ready")
                IsReady = true;
        };
    }

    protected override void OnFrame()
    {
        if (DoneOpenReq && ViewActive && !ErrorDialogActive && !Device.IsOnline)
        {
            WebView.Visible = false;
            ViewActive = false;
            StartRoutine(ShowNetworkError());
        }
    }

    void Reset()
    {
        DoneOpenReq = false;
        ViewActive = false;
        ErrorDialogActive = false;
        ErrorDialogClicked = false;
    }

    IEnumerator OpenPage(string url)
    {
        yield return null;
        if (!Device.IsOnline)
        {
            yield return ShowNetworkError();
            yield break;
        }
        // The view itself would show an error page; a plain request tells sooner and more plainly.
        Device.ShowActivityIndicator(true);
        var check = Http.Get(url);
        double start = Clock.Real;
        while (!check.Done && Clock.Real - start <= TIMEOUT)
            yield return null;
        if (!check.Done)
            Log.Line("timeout");
        bool reached = check.Done && check.Error == null;
        check.Dispose();
        if (!reached)
        {
            Device.ShowActivityIndicator(false);
            yield return ShowNetworkError();
            yield break;
        }

        IsReady = false;
        WebView.Load(url);
        // A page that never tells is shown all the same.
        for (start = Clock.Real; !IsReady && Clock.Real - start < ReadyTimeout;)
            yield return null;
        SetMargins();
        WebView.Visible = true;
        ViewActive = true;
    }

    IEnumerator ShowNetworkError()
    {
        ErrorDialogActive = true;
        ErrorDialogClicked = false;
        yield return NoticeDialog.Show(MessageId.PageUnavailable, MessageId.PageUnavailableBody);
        ErrorDialogClicked = true;
    }

    /// <summary>The distance of each corner from its nearer edges, in pixels.</summary>
    void SetMargins()
    {
        var (topLeft, bottomRight) = (ViewAnchor[0].Position, ViewAnchor[1].Position);
        float width = UiRoot.ManualWidth;
        float height = UiRoot.ManualHeight * Common.GetStretchRatio(UiRoot);
        WebView.SetMargins(
            GetMargin(topLeft.X, width, Screen.Width),
            GetMargin(topLeft.Y, height, Screen.Height),
            GetMargin(bottomRight.X, width, Screen.Width),
            GetMargin(bottomRight.Y, height, Screen.Height));
    }

    static int GetMargin(float position, float designSize, int screenSize) =>
        (int)(((designSize / 2) - Math.Abs(position)) / designSize * screenSize);
}
