namespace Velmira;

/// <summary>The legal pages.</summary>
public class AgreementMain : ScreenMain
{
    /// <summary>Frame and close button of an open page.</summary>
    public SceneObject viewObj;

    public WebViewManager WebView;

    protected override void OnStart()
    {
        ShowPage(false);
        Bars.Open();
        WebView.Init();
        StartRoutine(FadeIn());
    }

    protected override void OnFrame()
    {
        if (WebView.ErrorDialogActive)
            viewObj.SetActive(false);
        if (WebView.ErrorDialogClicked)
        {
            ShowPage(false);
            WebView.Init();
        }
    }

    public void PushUserPolicy() => OpenPage("Terms_of_Use");

    public void PushPersonalInfo() => OpenPage("Privacy_policy");

    public void PushSettlement() => OpenPage("Act_on_settlement");

    public void PushCommercial() => OpenPage("Act_on_Specified_Commercial_Transactions");

    public void PushCopyright() => OpenPage("Copyright");

    public void PushClose()
    {
        if (busy)
            return;
        Common.PlaySe("SE_CANCEL");
        WebView.Close();
        ShowPage(false);
    }

    public void PushBackButton()
    {
        if (!busy)
            ExitBack();
    }

    void OpenPage(string name)
    {
        if (busy)
            return;
        Log.Line(name);
        Common.PlaySe("SE_TAP");
        ShowPage(true);
        WebView.Open($"{vosk.Web.GetWebBaseUrl()}/agreement/{name}.html");
    }

    /// <summary>The page lies over the bars, so their buttons rest meanwhile.</summary>
    void ShowPage(bool on)
    {
        WebView.Self.SetActive(on);
        viewObj.SetActive(on);
        Bars.SetButtonEnable(!on);
    }
}
