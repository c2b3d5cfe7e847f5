namespace Velmira;

/// <summary>The support screen, with links to the inquiry form and a policy page.</summary>
public class InquiryMain : PageMain
{
    public Label Message1;
    public Label Message2;

    /// <summary>Frame around the page, shown while a page is open.</summary>
    public SceneObject viewObj;

    protected override void OnCreate()
    {
        StretchAnchors();
        viewObj.SetActive(false);
        UserPrefs.Instance.Load();
    }

    protected override void OnStart()
    {
        WebView.Init();
        SetMessage(Message1, MessageId.SupportHint);
        SetMessage(Message2, MessageId.InquiryHint);
        StartRoutine(FadeIn());
    }

    protected override void OnFrame()
    {
        if (WebView.ErrorDialogActive)
            viewObj.SetActive(false);
        if (WebView.ErrorDialogClicked)
            WebView.Init();
    }

    public void PushInquiryButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        ExternalPages.OpenSupportForm(UserPrefs.Instance.User.Profile);
    }

    public void PushLink()
    {
        if (busy)
            return;
        Log.Line("PushUserPolicy");
        OpenPage(Settings.CompanionPolicyPage);
    }

    protected override void SetPageVisible(bool on)
    {
        base.SetPageVisible(on);
        viewObj.SetActive(on);
    }
}
