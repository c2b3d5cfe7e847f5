using System.Collections;

namespace Velmira;

/// <summary>
/// The download screen between the logos and the title. Downloads new content while showing hints, then loads the sound
/// player and the icons.
/// </summary>
public class BundleLoadingMain : ScreenMain
{
    public Slider DownloadGauge;
    public SceneObject Thumb;
    public Label RateLabel;
    public Label HintTitle;
    public Label HintText;
    public SceneObject LoadingIcon;

    /// <summary>Display time of each hint, in seconds.</summary>
    public float ChangeHintTiming;

    string[] HintIdNo = [];
    int HintIndex;
    float ElapsedTime;
    kx_SceneManager SceneMana;

    protected override void OnCreate()
    {
        StretchAnchors();
        SceneMana = SceneObject.Find<kx_SceneManager>();
    }

    protected override void OnStart()
    {
        if (GameConfig.GetText("ad_android_game_id") is { } game)
            Device.Ads.SetUp(game, GameConfig.GetText("ad_test_flag") == "1");
        AssetBundleLoader.GetInstance().Initialize();
        StartRoutine(StartScene());
    }

    protected override void OnFrame()
    {
        if (Settings.Developer)
            DrawDownloadUrl();

        ElapsedTime += Clock.Delta;
        if (ElapsedTime >= ChangeHintTiming)
        {
            ElapsedTime = 0;
            bool isLastHint = HintIndex + 1 >= HintIdNo.Length;
            HintIndex = isLastHint ? 0 : HintIndex + 1;
            ShowHint();
        }
    }

    static void DrawDownloadUrl()
    {
        var area = new Rect(0, 0.9f * Screen.Height, Screen.Width, 0.04f * Screen.Height);
        DeveloperGui.Fill(area, new Color(0, 0, 0, 0.6f));
        DeveloperGui.Text(area, DownloadManager.Instance.DownloadRootUrl, Common.GetScreenFontSize(37));
    }

    IEnumerator StartScene()
    {
        var loader = AssetBundleLoader.GetInstance();
        var downloads = DownloadManager.Instance;

        if (int.TryParse(GameConfig.GetText("assetbundle_cach_size"), out int megabytes))
            BundleCache.Limit = (long)megabytes << 20;

        ShuffleHints();
        ShowHint();
        ShowProgress(0);
        kx_uo.FadeIn();
        Device.KeepAwake = true;
        while (!BundleCache.IsReady)
            yield return null;

        downloads.IsChkCRC = true;
        yield return DownloadVersion(loader, downloads);

        if (downloads.ConfigError != null || loader.IsDownloadError())
        {
            yield return OfferRetry("BundleLoading");
            yield break;
        }

        bool isNewVersion = loader.CheckVersion();
        downloads.IsChkCRC = isNewVersion;
        yield return DownloadBundles(loader);

        bool isComplete = !loader.IsContainsErrors();
        if (!isComplete && GameConfig.GetText("assetbundle_error_check") == "1")
        {
            yield return OfferRetry("CoLogo");
            yield break;
        }

        if (isNewVersion && isComplete)
            loader.SaveAfterVersion();

        downloads.IsChkCRC = true;
        yield return LoadSharedContent(loader);
        OpenScene("Title");
    }

    /// <summary>Loads the downloaded content that all screens use.</summary>
    IEnumerator LoadSharedContent(AssetBundleLoader loader)
    {
        LoadingIcon.SetActive(true);
        yield return null;
        CommonResourceLoad.Init();

        var downloadedPlayer = ReplaceSoundPlayer(loader);
        if (downloadedPlayer != null)
            downloadedPlayer.PlaySe("SE_COMPLETE");
        LoadIcons(loader);
    }

    /// <summary>Waits for the config, which is the bundle list, then downloads the version file.</summary>
    static IEnumerator DownloadVersion(AssetBundleLoader loader, DownloadManager downloads)
    {
        while (!loader.IsConfigLoaded() && downloads.ConfigError == null)
            yield return null;
        if (!loader.IsConfigLoaded())
            yield break;

        loader.StartDownloadVersion();
        while (!loader.IsFinish())
            yield return null;
    }

    IEnumerator DownloadBundles(AssetBundleLoader loader)
    {
        loader.StartDownload(wait_dl: false);

        int shownRate = 0;
        while (!loader.IsFinish())
        {
            int rate = loader.GetDownloadRate();
            if (rate > shownRate)
            {
                shownRate = rate;
                ShowProgress(rate);
            }

            yield return Wait.Seconds(0.1f);
        }

        ShowProgress(100);
    }

    void ShuffleHints()
    {
        int count = WebMasterData.Instance.Master?.masterMessage?.Count(static m => m.id.Contains("msg_hd")) ?? 0;
        HintIdNo = [.. Enumerable.Range(1, count).Select(static number => $"{number:0000}")];
        for (int i = count - 1; i > 0; i--)
        {
            int j = Rng.Range(0, i + 1);
            (HintIdNo[i], HintIdNo[j]) = (HintIdNo[j], HintIdNo[i]);
        }
    }

    void ShowHint()
    {
        if (HintIdNo.Length > 0)
        {
            HintTitle.Text = WebMasterData.Instance.GetMessage("msg_ht_" + HintIdNo[HintIndex]);
            HintText.Text = WebMasterData.Instance.GetMessage("msg_hd_" + HintIdNo[HintIndex]);
        }
    }

    void ShowProgress(int percent)
    {
        DownloadGauge.Value = percent * 0.01f;
        Thumb.Position = Thumb.Position with { X = (DownloadGauge.Value - 0.5f) * DownloadGauge.Fill.Width };
        RateLabel.Text = $"{percent}%";
    }

    /// <summary>Shows an error dialog, then restarts from the given scene.</summary>
    IEnumerator OfferRetry(string scene)
    {
        Log.Line("Download Version error");
        yield return NoticeDialog.Show(
            MessageId.DownloadFailed, MessageId.DownloadFailedBody, CommonDialog.ButtonId.RETRY, CommonDialog.ButtonId.CACHE_CLEAR);
        if (CommonDialog.Instance.GetPushButton() == CommonDialog.ButtonId.CACHE_CLEAR)
            AssetBundleLoader.GetInstance().ClearCache();

        AssetBundleLoader.DestroyInstance();
        OpenScene(scene);
    }

    /// <summary>Replaces the startup sound player with the downloaded one. Returns null if there is none.</summary>
    static kx_SystemSound? ReplaceSoundPlayer(AssetBundleLoader loader)
    {
        var template = loader.Load<SceneObject>("SoundManager", "SoundManager");
        if (template == null)
            return null;

        // Destroy the startup sound player here, because DestroyInstance doesn't find it if it was never used.
        var startupPlayer = SceneObject.Find("SoundManager_TMP");
        if (startupPlayer != null)
            startupPlayer.End();
        kx_SystemSound.DestroyInstance();

        var player = template.Clone().Get<kx_SystemSound>();
        Common.ApplyVolumes(player);
        return player;
    }

    /// <summary>Loads the icon atlases in advance, while the player is waiting anyway.</summary>
    static void LoadIcons(AssetBundleLoader loader)
    {
        CardIcon.DestroyInstance();
        CardIcon.CreateInstance();

        CharacterPiece.DestroyInstance();
        var pieces = loader.Load<SceneObject>("CharacterPiece", "CharacterPiece");
        if (pieces != null)
            pieces.Clone().Get<CharacterPiece>().Init();
    }

    void OpenScene(string scene)
    {
        Device.KeepAwake = false;
        SceneMana.LoadSceneRoot(scene);
        kx_uo.GetFade().Fade(QuickFadeFrames);
    }
}
