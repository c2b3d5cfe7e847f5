namespace Velmira;

/// <summary>The screen with the legal pages.</summary>
public class AgreementMain : PageMain
{
    /// <summary>Frame and close button, shown while a page is open.</summary>
    public SceneObject viewObj;

    protected override void OnStart()
    {
        SetPageVisible(false);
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
            SetPageVisible(false);
            WebView.Init();
        }
    }

    public void PushUserPolicy() => OpenAgreement("Terms_of_Use");

    public void PushPersonalInfo() => OpenAgreement("Privacy_policy");

    public void PushSettlement() => OpenAgreement("Act_on_settlement");

    public void PushCommercial() => OpenAgreement("Act_on_Specified_Commercial_Transactions");

    public void PushCopyright() => OpenAgreement("Copyright");

    public void PushClose() => ClosePage();

    protected override void SetPageVisible(bool on)
    {
        base.SetPageVisible(on);
        viewObj.SetActive(on);
        Bars.SetButtonEnable(!on);
    }

    void OpenAgreement(string name)
    {
        Log.Line(name);
        OpenPage($"/agreement/{name}.html");
    }
}
