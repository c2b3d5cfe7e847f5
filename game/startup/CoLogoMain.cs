namespace Velmira;

/// <summary>
/// Shows the logos and a warning, then connects to the server. The game returns here after errors and account changes.
/// </summary>
public partial class CoLogoMain : CacheClearMain
{
    enum Step
    {
        FadeInFirstLogo,
        ShowFirstLogo,
        FadeOutFirstLogo,
        FadeInDeveloperLogo,
        ShowDeveloperLogo,
        WaitForTapOnLogo,
        FadeOutDeveloperLogo,
        FadeInCaution,
        ShowCaution,
        WaitForTapOnCaution,
        FadeOutCaution,
        Finished,
    }

    const string NextScene = "BundleLoading";
    const int FirstContentVersion = 202;

    /// <summary>
    /// Maximum time in seconds that the warning waits for a tap if the player already has an account.
    /// </summary>
    const float ShortTapWaitTime = 1;

    /// <summary>Returns the last account used on the embedded server. Null if the game uses another server.</summary>
    public static Func<(string Uuid, long AccountId)?>? GetLastPlayer;

    /// <summary>URL of the folder with the content bundles.</summary>
    public static string DownloadURL = "";

    public Picture FirstLogo;
    public Picture DeveloperLogo;
    public Picture Caution;

    public float FadeTime = 0.5f;
    public float LogoWaiteTime = 3;
    public float LogoSkipableTime = 5;
    public float CautionWaiteTime = 3;
    public float CautionSkipableTime = 5;

    /// <summary>Shown in the error dialog for banned accounts.</summary>
    public SceneObject InquiryButton;

    Step step;
    float elapsedTime;

    kx_SceneManager SceneMana;

    /// <summary>
    /// Number of developer logo fades included in <see cref="LogoWaiteTime"/>. If the logo waits for a tap, the
    /// fade-out is included in <see cref="LogoSkipableTime"/> instead.
    /// </summary>
    int DeveloperLogoFadeCount => LogoSkipableTime == 0 ? 2 : 1;

    // Times without the fades, in seconds.
    float FirstLogoTime => LogoWaiteTime - 2 * FadeTime;
    float DeveloperLogoTime => LogoWaiteTime - DeveloperLogoFadeCount * FadeTime;
    float LogoTapWaitTime => LogoSkipableTime - FadeTime;
    float CautionTime => CautionWaiteTime - FadeTime;
    float CautionTapWaitTime => CautionSkipableTime - FadeTime;

    protected override void OnCreate()
    {
        WebMasterData.Instance.ClearRecv();
        WebMasterData.Instance.Preload();
        AssetBundleLoader.DestroyInstance();
        SceneMana = SceneObject.Find<kx_SceneManager>();

        bool hasSave = UserPrefs.Instance.Load();
        if (User.AccountId == 0)
            RestoreAccount(hasSave);

        if (HasSavedAccount)
            CautionSkipableTime = Math.Min(CautionSkipableTime, ShortTapWaitTime);

        StretchAnchors();

        // If the game returned here after an error, the previous screen may have reopened the bars.
        SceneObject.Find<Header>()?.Close();
        SceneObject.Find<Footer>()?.Close();
    }

    protected override void OnStart()
    {
        TitleMain.EnterCnt = 0;
        busy = false;
        FirstLogo.Alpha = DeveloperLogo.Alpha = Caution.Alpha = 0;
        kx_uo.GetFade().FadeIn(0);
    }

    protected override void OnFrame()
    {
        if (Settings.Developer)
            DrawDeveloperButtons();

        switch (step)
        {
            case Step.FadeInFirstLogo: FadeThenAdvance(FirstLogo, from: 0, to: 1); break;
            case Step.ShowFirstLogo: AdvanceAfter(FirstLogoTime); break;
            case Step.FadeOutFirstLogo: FadeThenAdvance(FirstLogo, from: 1, to: 0); break;
            case Step.FadeInDeveloperLogo: FadeThenAdvance(DeveloperLogo, from: 0, to: 1); break;
            case Step.ShowDeveloperLogo: AdvanceAfter(DeveloperLogoTime); break;
            case Step.WaitForTapOnLogo: AdvanceAfter(IsScreenTapped ? 0 : LogoTapWaitTime); break;
            case Step.FadeOutDeveloperLogo: FadeThenAdvance(DeveloperLogo, from: 1, to: 0); break;
            case Step.FadeInCaution: FadeThenAdvance(Caution, from: 0, to: 1); break;
            case Step.ShowCaution when !busy: AdvanceAfter(CautionTime); break;
            case Step.WaitForTapOnCaution when !busy: AdvanceAfter(IsScreenTapped ? 0 : CautionTapWaitTime); break;
            case Step.FadeOutCaution:
                if (FadeThenAdvance(Caution, from: 1, to: 0))
                    ConnectToServer();
                break;
        }
    }

    /// <summary>
    /// Restores the last account used on the embedded server if the save was lost or contains only the account's UUID.
    /// </summary>
    void RestoreAccount(bool hasSave)
    {
        if (GetLastPlayer?.Invoke() is not { } player)
            return;

        // The UUID is saved before the account is created, and the account ID afterwards.
        bool wasClosedDuringRegistration = player.Uuid == User.UUId;
        if (!hasSave || wasClosedDuringRegistration)
            SwitchAccount(player);
    }

    /// <summary>Called every frame. At the end of the fade, starts the next step and returns true.</summary>
    bool FadeThenAdvance(Picture picture, float from, float to)
    {
        picture.Alpha = float.Lerp(from, to, Math.Min(elapsedTime / FadeTime, 1));
        if (!AdvanceAfter(FadeTime))
            return false;
        picture.Alpha = to;
        return true;
    }

    /// <summary>
    /// Called every frame. When the current step has lasted for the given time, starts the next step and returns true.
    /// </summary>
    bool AdvanceAfter(float seconds)
    {
        elapsedTime += Clock.Delta;
        if (elapsedTime < seconds - kx_ManageFps.TimeTolerance)
            return false;

        elapsedTime = 0;
        step++;
        return true;
    }

    /// <summary>
    /// Opens the dialog for clearing the cache, but only while the warning is shown. After that, it is too late,
    /// because the game is already connecting to the server.
    /// </summary>
    public override void PushClearCach()
    {
        if (step is >= Step.FadeInCaution and < Step.FadeOutCaution)
            base.PushClearCach();
    }

    public override void PushClearDecide()
    {
        SetDownloadURL(FirstContentVersion);
        vosk.Web.SetMasterVersion(1);
        WebMasterData.Instance.ClearRecv();
        base.PushClearDecide();
    }

    protected override void ReloadData()
    {
        DownloadURL = "";
        Restart();
    }

    public void OnClickInquiry()
    {
        Common.PlaySe("SE_TAP");
        ExternalPages.OpenSupportForm(null);
    }

    static void SetDownloadURL(int version) => DownloadURL = $"{vosk.Web.GetAssetBundleBaseUrl()}/{version}/Android/";

    void Restart() => SceneMana.LoadSceneRoot("CoLogo");
}
