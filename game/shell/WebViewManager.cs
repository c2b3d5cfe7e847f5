using System.Collections;

namespace Velmira;

/// <summary>
/// Displays a web page in an area of the screen, or an error dialog if there is no network. The screen must close the
/// page when <see cref="ErrorDialogClicked"/> is true.
/// </summary>
public class WebViewManager : Component
{
    const double TIMEOUT = 30;
    const double ReadyTimeout = 1;

    public UiRoot UiRoot;

    /// <summary>Upper-left and lower-right corners of the page.</summary>
    public SceneObject[] ViewAnchor;

    WebView WebView;
    bool IsReady;
    bool DoneOpenReq;
    Routine? openRoutine;

    public bool ViewActive { get; private set; }

    public bool ErrorDialogActive { get; private set; }

    public bool ErrorDialogClicked { get; private set; }

    /// <summary>Resets the view. Must be called before another page is opened.</summary>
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
        // Stop loading. Otherwise, the page could still appear later, without its close button.
        if (openRoutine != null)
            StopRoutine(openRoutine);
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

        // Send a plain request first to check whether the page is available. Otherwise, the web view would show the
        // browser's error page.
        Device.ShowActivityIndicator(true);
        var request = Http.Get(url);

        double requestStart = Clock.Real;
        while (!request.Done && Clock.Real - requestStart <= TIMEOUT)
            yield return null;
        if (!request.Done)
            Log.Line("timeout");

        bool isAvailable = request.Done && request.Error == null;
        request.Dispose();

        if (!isAvailable)
        {
            Device.ShowActivityIndicator(false);
            yield return ShowNetworkError();
            yield break;
        }

        yield return ShowPage(url);
    }

    IEnumerator ShowPage(string url)
    {
        IsReady = false;
        WebView.Load(url);

        // Show the page even if it never sends "ready".
        double loadStart = Clock.Real;
        while (!IsReady && Clock.Real - loadStart < ReadyTimeout)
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

    /// <summary>Sets the distances between the web view and the screen edges, in pixels.</summary>
    void SetMargins()
    {
        var topLeft = ViewAnchor[0].Position;
        var bottomRight = ViewAnchor[1].Position;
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
