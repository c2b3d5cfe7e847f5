namespace Velmira;

/// <summary>Leads to the support's inquiry form and to the policy of the companion service.</summary>
public class InquiryMain : ScreenMain
{
    public Label Message1;
    public Label Message2;

    /// <summary>The frame around an open page.</summary>
    public SceneObject viewObj;

    public WebViewManager WebView;

    protected override void OnCreate()
    {
        foreach (var anchor in AnchorObj)
            Common.AspectAnchorPosY(UiRoot, anchor);
        viewObj.SetActive(false);
        UserPrefs.Instance.Load();
    }

    protected override void OnStart()
    {
        WebView.Init();
        SetMessage(Message1, 17);
        SetMessage(Message2, 109);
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
        var profile = UserPrefs.Instance.User.Profile;
        Support.OpenInquiry(profile.name ?? "", profile.userCode ?? "");
    }

    public void PushLink()
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        WebView.Open(vosk.Web.GetWebBaseUrl() + Settings.CompanionPolicyPage);
        viewObj.SetActive(true);
    }

    public void PushBackButton()
    {
        if (!busy)
            ExitBack();
    }
}
