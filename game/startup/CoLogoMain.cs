namespace Velmira;

/// <summary>
/// Logos and a word of caution; then the way to the server. Every start that fails, and every account that changes, comes
/// back here.
/// </summary>
public partial class CoLogoMain : CacheClearMain
{
    const string NextScene = "BundleLoading";
    const int ShowCaution = 7, FadeOutCaution = 10, Finished = 11;
    const int FirstContentVersion = 202;

    /// <summary>Seconds for a player who read the caution on an earlier day.</summary>
    const float ShortCautionTime = 1;

    /// <summary>Asks the game's own server for the login of the player who came last; null when it plays on another one.</summary>
    public static Func<(string Uuid, long AccountId)?>? GetLastPlayer;

    /// <summary>Where the content bundles lie.</summary>
    public static string DownloadURL = "";

    public Picture FirstLogo;
    public Picture DeveloperLogo;
    public Picture Caution;

    public float FadeTime = 0.5f;
    public float LogoWaiteTime = 3;
    public float LogoSkipableTime = 5;
    public float CautionWaiteTime = 3;
    public float CautionSkipableTime = 5;

    /// <summary>Shown in the dialog of a barred account.</summary>
    public SceneObject InquiryButton;

    int step;
    float elapsedTime;

    kx_SceneManager SceneMana;

    protected override void OnCreate()
    {
        WebMasterData.Instance.ClearRecv();
        WebMasterData.Instance.Preload();
        AssetBundleLoader.DestroyInstance();
        SceneMana = SceneObject.Find<kx_SceneManager>();
        bool hasSave = UserPrefs.Instance.Load();
        // The save is lost, or the game ended before it heard of its new account.
        if (User.AccountId == 0 && GetLastPlayer?.Invoke() is { } player && (!hasSave || player.Uuid == User.UUId))
            SwitchAccount(player);
        if (HasSavedAccount)
            CautionSkipableTime = Math.Min(CautionSkipableTime, ShortCautionTime);
        StretchAnchors();
        // Who comes here after an error: to the last moment the screen before may have opened them.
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
            case 0: Fade(FirstLogo, 0, 1); break;
            case 1: WaitForNextStep(LogoWaiteTime - 2 * FadeTime); break;
            case 2: Fade(FirstLogo, 1, 0); break;
            case 3: Fade(DeveloperLogo, 0, 1); break;
            case 4: WaitForNextStep(LogoWaiteTime - (LogoSkipableTime == 0 ? 2 : 1) * FadeTime); break;
            case 5: WaitForNextStep(IsScreenTapped ? 0 : LogoSkipableTime - FadeTime); break;
            case 6: Fade(DeveloperLogo, 1, 0); break;
            case 7: Fade(Caution, 0, 1); break;
            case 8 when !busy: WaitForNextStep(CautionWaiteTime - FadeTime); break;
            case 9 when !busy: WaitForNextStep(IsScreenTapped ? 0 : CautionSkipableTime - FadeTime); break;
            case FadeOutCaution: Fade(Caution, 1, 0); break;
        }
    }

    void Fade(Picture picture, float from, float to)
    {
        picture.Alpha = float.Lerp(from, to, Math.Min(elapsedTime / FadeTime, 1));
        if (WaitForNextStep(FadeTime))
            picture.Alpha = to;
    }

    bool WaitForNextStep(float seconds)
    {
        elapsedTime += Clock.Delta;
        if (elapsedTime < seconds - kx_ManageFps.TimeTolerance)
            return false;
        elapsedTime = 0;
        step++;
        if (step == Finished)
            ConnectToServer();
        return true;
    }

    /// <summary>The button is seen with the caution; with its last fade the way to the server begins.</summary>
    public override void PushClearCach()
    {
        if (step is >= ShowCaution and < FadeOutCaution)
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
        ExternalPages.OpenInquiry(null);
    }

    static void SetDownloadURL(int version) => DownloadURL = $"{vosk.Web.GetAssetBundleBaseUrl()}/{version}/Android/";

    void Restart() => SceneMana.LoadSceneRoot("CoLogo");
}
