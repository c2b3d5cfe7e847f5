namespace Velmira;

/// <summary>The screen where a new player accepts the terms.</summary>
public class UserPolicyMain : PageMain
{
    public SceneObject PolicyButton;
    public SceneObject AgreementCheck;
    public SceneObject PolicyCheck;
    public SceneObject AgreeButton;

    /// <summary>Disabled agree button, shown until both boxes are checked.</summary>
    public SceneObject DummyButton;

    public SceneObject TouchGuard;
    public SceneObject CloseButton;

    protected override void OnStart()
    {
        SetPageVisible(false);
        AgreementCheck.SetActive(false);
        PolicyCheck.SetActive(false);
        CheckAgree();
        WebView.Init();
        StartRoutine(FadeIn());
    }

    protected override void OnFrame()
    {
        if (WebView.ErrorDialogActive)
        {
            PolicyButton.SetActive(false);
            AgreeButton.SetActive(false);
            CloseButton.SetActive(false);
        }

        if (WebView.ErrorDialogClicked && !busy)
        {
            busy = true;
            NullScene.MoveNextScene("CoLogo");
            // Turn the screen black immediately instead of fading out.
            kx_uo.GetFade().FadeOut(0);
        }
    }

    public void PushAgreementButton() => OpenPage("/agreement/Terms_of_Use.html");

    public void PushPolicyButton() => OpenPage("/agreement/Privacy_policy.html");

    public void PushCloseButton() => ClosePage();

    public void PushAgreementCheck() => ToggleCheck(AgreementCheck);

    public void PushPolicyCheck() => ToggleCheck(PolicyCheck);

    public void PushAgreeButton()
    {
        if (busy)
            return;

        Common.PlaySe("SE_OK");
        Exit(() =>
        {
            WebView.Close();
            NullScene.MoveNextScene("Introduction");
        });
    }

    protected override void SetPageVisible(bool on)
    {
        base.SetPageVisible(on);
        TouchGuard.SetActive(on);
        CloseButton.SetActive(on);
    }

    void ToggleCheck(SceneObject checkmark)
    {
        if (busy)
            return;
        Common.PlaySe(checkmark.Active ? "SE_CANCEL" : "SE_TAP");
        checkmark.SetActive(!checkmark.Active);
        CheckAgree();
    }

    void CheckAgree()
    {
        bool agreed = AgreementCheck.Active && PolicyCheck.Active;
        AgreeButton.SetActive(agreed);
        DummyButton.SetActive(!agreed);
    }
}
