using System.Collections;

namespace Velmira;

/// <summary>Base class for panels that show a web page in a frame.</summary>
public abstract class WebPagePanel : Component
{
    public UiRoot UiRoot;
    public SceneObject Hud;

    /// <summary>The frame. Its height is adjusted to the screen.</summary>
    public Sprite Dialog;
    public SceneObject DialogHead;

    public SceneObject[] AnchorObj = [];

    WebViewManager WebView;

    bool isPageOpen;

    /// <summary>Whether taps are ignored, because the page isn't shown yet or is already closing.</summary>
    bool Touched = true;

    /// <summary>Time from tapping a close button until the page closes, in seconds.</summary>
    protected abstract float CloseDelay { get; }

    public void Init() => WebView.Init();

    public void SetActive(bool active) => Hud.SetActive(active);

    /// <summary>Returns whether the page or its error dialog is shown.</summary>
    public bool IsExec() => WebView.ViewActive || WebView.ErrorDialogActive;

    public void OnClickBackButton() => PushClose("SE_OK");

    public void OnClickCloseButton() => PushClose("SE_CANCEL");

    protected override void OnCreate()
    {
        WebView = SceneObject.Find<WebViewManager>();
        Common.AnchorDialog(UiRoot, Dialog, DialogHead, AnchorObj);
    }

    protected override void OnFrame()
    {
        if (!isPageOpen)
            return;

        bool isPageOrErrorShown = IsExec();
        if (isPageOrErrorShown)
            AcceptTaps();

        if (WebView.ErrorDialogActive && WebView.ErrorDialogClicked)
            Close();
    }

    protected void OpenPage(string url)
    {
        isPageOpen = true;
        Touched = true;
        Bars.Close();
        WebView.Open(url);
    }

    /// <summary>Called when the page has closed. Shows the previous panel again.</summary>
    protected abstract void OnPageClosed();

    void AcceptTaps() => Touched = false;

    void PushClose(string sound)
    {
        if (Touched)
            return;

        // Prevent OnFrame from accepting taps again.
        isPageOpen = false;
        Touched = true;
        Common.PlaySe(sound);
        StartRoutine(CloseAfterDelay());
    }

    IEnumerator CloseAfterDelay()
    {
        yield return Wait.Seconds(CloseDelay);
        Close();
    }

    void Close()
    {
        isPageOpen = false;
        WebView.Close();
        OnPageClosed();
    }
}
