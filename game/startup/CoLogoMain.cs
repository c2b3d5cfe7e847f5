using System.Collections;

namespace Velmira;

/// <summary>
/// Logos and a word of caution; then the way to the server. Every start that fails, and every account that changes, comes
/// back here.
/// </summary>
public partial class CoLogoMain : ScreenMain
{
    const string NextScene = "BundleLoading";
    const int ShowCaution = 7, FadeOutCaution = 10, Finished = 11;
    const int FirstContentVersion = 202;

    /// <summary>Frames to the next scene where a player only waits.</summary>
    internal const int QuickFade = 8;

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

    public SceneObject Dialog;
    public SceneObject Dialog2;

    /// <summary>Shown in the dialog of a barred account.</summary>
    public SceneObject InquiryButton;

    int step;
    float elapsedTime;

    /// <summary>A panel about the downloaded data is open.</summary>
    bool IsBusy;

    kx_SceneManager SceneMana;

    protected override void OnCreate()
    {
        WebMasterData.Instance.ClearRecv();
        WebMasterData.Instance.ReadAhead();
        AssetBundleLoader.Discard();
        SceneMana = SceneObject.Find<kx_SceneManager>();
        UserPrefs.Instance.Load();
        foreach (var anchor in AnchorObj)
            Common.AspectAnchorPosY(UiRoot, anchor);
    }

    protected override void OnStart()
    {
        TitleMain.EnterCnt = 0;
        FirstLogo.Alpha = DeveloperLogo.Alpha = Caution.Alpha = 0;
        kx_uo.GetFade().FadeIn(0);
    }

    protected override void OnFrame()
    {
        switch (step)
        {
            case 0: Fade(FirstLogo, 0, 1); break;
            case 1: Hold(LogoWaiteTime - 2 * FadeTime); break;
            case 2: Fade(FirstLogo, 1, 0); break;
            case 3: Fade(DeveloperLogo, 0, 1); break;
            case 4: Hold(LogoWaiteTime - (LogoSkipableTime == 0 ? 2 : 1) * FadeTime); break;
            case 5: Hold(IsTouchEnded ? 0 : LogoSkipableTime - FadeTime); break;
            case 6: Fade(DeveloperLogo, 1, 0); break;
            case 7: Fade(Caution, 0, 1); break;
            case 8 when !IsBusy: Hold(CautionWaiteTime - FadeTime); break;
            case 9 when !IsBusy: Hold(IsTouchEnded ? 0 : CautionSkipableTime - FadeTime); break;
            case FadeOutCaution: Fade(Caution, 1, 0); break;
        }
    }

    void Fade(Picture picture, float from, float to)
    {
        picture.Alpha = float.Lerp(from, to, Math.Min(elapsedTime / FadeTime, 1));
        if (Hold(FadeTime))
            picture.Alpha = to;
    }

    bool Hold(float seconds)
    {
        elapsedTime += Clock.Delta;
        if (elapsedTime < seconds - kx_ManageFps.TimeTolerance)
            return false;
        elapsedTime = 0;
        step++;
        if (step == Finished)
            StartWeb();
        return true;
    }

    // Reading the downloaded data again

    public void PushClearCach()
    {
        // The button is seen with the caution; with its last fade the way to the server begins.
        if (IsBusy || step is < ShowCaution or >= FadeOutCaution)
            return;
        Common.PlaySe("SE_TAP");
        Dialog.SetActive(true);
        IsBusy = true;
    }

    public void PushClose()
    {
        Common.PlaySe("SE_CANCEL");
        Dialog.SetActive(false);
        StartRoutine(UnlockBusy());
    }

    public void PushClearDecide()
    {
        Common.PlaySe("SE_CACHE_CLEAR");
        SetDownloadURL(FirstContentVersion);
        vosk.Web.SetMasterVersion(1);
        WebMasterData.Instance.ClearRecv();
        Log.Line($"CachClear:{AssetBundleLoader.GetInstance().ClearCache()}");
        Dialog.SetActive(false);
        Dialog2.SetActive(true);
    }

    public void PushClearComp()
    {
        Common.PlaySe("SE_OK");
        kx_uo.GetSound().StopBgm();
        DownloadURL = "";
        Dialog2.SetActive(false);
        Restart();
    }

    public void OnClickInquiry()
    {
        Common.PlaySe("SE_TAP");
        Support.OpenInquiry("", "");
    }

    /// <summary>The tap that closed the panel must not end the page below it.</summary>
    IEnumerator UnlockBusy()
    {
        yield return null;
        IsBusy = false;
    }

    static void SetDownloadURL(int version) => DownloadURL = $"{vosk.Web.GetAssetBundleBaseUrl()}/{version}/Android/";

    void Restart() => SceneMana.LoadSceneRoot("CoLogo");
}
