using System.Collections;

namespace Velmira;

/// <summary>A web page in a frame over the screen, and the way back from it.</summary>
public abstract class WebPagePanel : Component
{
    public UiRoot UiRoot;
    public SceneObject Hud;

    /// <summary>The frame; it grows with the screen, as far as its head moves.</summary>
    public Sprite Dialog;
    public SceneObject DialogHead;

    public SceneObject[] AnchorObj = [];

    WebViewManager WebView;

    /// <summary>A page was asked for and is not closed yet.</summary>
    bool isPageOpen;

    /// <summary>Taps are ignored: there is nothing to close yet, or it closes already.</summary>
    bool Touched = true;

    /// <summary>How long a tapped button is seen before the page closes.</summary>
    protected abstract float CloseDelay { get; }

    public void Init() => WebView.Init();

    public void SetActive(bool active) => Hud.SetActive(active);

    /// <summary>The page, or the dialog that tells why there is none, is shown.</summary>
    public bool IsExec() => WebView.ViewActive || WebView.ErrorDialogActive;

    public void OnClickBackButton() => PushClose("SE_OK");

    public void OnClickCloseButton() => PushClose("SE_CANCEL");

    protected override void OnCreate()
    {
        WebView = SceneObject.Find<WebViewManager>();
        int gap = (Dialog.Height / 2) - (int)DialogHead.Position.Y;
        foreach (var anchor in AnchorObj)
            Common.BringAnchorPosY(UiRoot, anchor);
        Dialog.Height = 2 * (gap + (int)DialogHead.Position.Y);
    }

    protected override void OnFrame()
    {
        if (!isPageOpen)
            return;
        if (Touched && IsExec())
            Touched = false;
        if (WebView.ErrorDialogActive && WebView.ErrorDialogClicked)
            Close();
    }

    protected void OpenPage(string url)
    {
        isPageOpen = Touched = true;
        Bars.Close();
        WebView.Open(url);
    }

    /// <summary>Shows again what led to the page.</summary>
    protected abstract void OnPageClosed();

    void PushClose(string sound)
    {
        if (Touched)
            return;
        // From here on the frames must not take taps again.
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
