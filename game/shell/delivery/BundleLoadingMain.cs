using System.Collections;

namespace Velmira;

/// <summary>
/// The download screen between the logos and the title: fetches what the content host has new, shows hints
/// meanwhile, and then puts the sound player and the icons of the downloaded content in place.
/// </summary>
public class BundleLoadingMain : ScreenMain
{
    public Slider DownloadGauge;
    public SceneObject Thumb;
    public Label RateLabel;
    public Label HintTitle;
    public Label HintText;
    public SceneObject LoadingIcon;

    /// <summary>Seconds between two hints.</summary>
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
        {
            var area = new Rect(0, 0.9f * Screen.Height, Screen.Width, 0.04f * Screen.Height);
            DeveloperGui.Fill(area, new Color(0, 0, 0, 0.6f));
            DeveloperGui.Text(area, DownloadManager.Instance.DownloadRootUrl, Common.GetScreenFontSize(37));
        }
        ElapsedTime += Clock.Delta;
        if (ElapsedTime >= ChangeHintTiming)
        {
            ElapsedTime = 0;
            HintIndex = HintIndex + 1 < HintIdNo.Length ? HintIndex + 1 : 0;
            ShowHint();
        }
    }

    IEnumerator StartScene()
    {
        var loader = AssetBundleLoader.GetInstance();
        var queue = DownloadManager.Instance;
        if (int.TryParse(GameConfig.GetText("assetbundle_cach_size"), out int megabytes))
            BundleCache.Limit = (long)megabytes << 20;
        ShuffleHints();
        ShowHint();
        ShowProgress(0);
        kx_uo.FadeIn();
        Device.KeepAwake = true;
        while (!BundleCache.IsReady)
            yield return null;

        queue.IsChkCRC = true;
        while (!loader.IsConfigLoaded())
        {
            if (queue.ConfigError != null)
            {
                yield return OfferRetry("BundleLoading");
                yield break;
            }
            yield return null;
        }
        loader.StartDownloadVersion();
        while (!loader.IsFinish())
            yield return null;
        if (loader.IsDownloadError())
        {
            yield return OfferRetry("BundleLoading");
            yield break;
        }

        bool isNew = loader.CheckVersion();
        queue.IsChkCRC = isNew;
        loader.StartDownload(false);
        int shown = 0;
        while (!loader.IsFinish())
        {
            int rate = loader.GetDownloadRate();
            if (rate > shown)
            {
                shown = rate;
                ShowProgress(rate);
            }
            yield return Wait.Seconds(0.1f);
        }
        ShowProgress(100);
        bool isComplete = !loader.IsContainsErrors();
        if (!isComplete && GameConfig.GetText("assetbundle_error_check") == "1")
        {
            yield return OfferRetry("CoLogo");
            yield break;
        }

        if (isNew && isComplete)
            loader.SaveAfterVersion();
        queue.IsChkCRC = true;
        LoadingIcon.SetActive(true);
        yield return null;
        CommonResourceLoad.Init();
        ReplaceSoundPlayer(loader);
        LoadIcons(loader);
        OpenScene("Title");
    }

    /// <summary>The hints come in another order each time.</summary>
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

    /// <summary>Tells that something could not be fetched, and begins again at a scene with nothing held over.</summary>
    IEnumerator OfferRetry(string scene)
    {
        Log.Line("Download Version error");
        yield return NoticeDialog.Show(
            WebMasterData.Instance.GetMessage("msg_lb_0185"), WebMasterData.Instance.GetMessage("msg_lb_0186"),
            CommonDialog.ButtonId.RETRY, CommonDialog.ButtonId.CACHE_CLEAR);
        if (CommonDialog.Instance.GetPushButton() == CommonDialog.ButtonId.CACHE_CLEAR)
            AssetBundleLoader.GetInstance().ClearCache();
        AssetBundleLoader.DestroyInstance();
        OpenScene(scene);
    }

    /// <summary>Changes the sound player of the start-up for the downloaded one, when there is one.</summary>
    static void ReplaceSoundPlayer(AssetBundleLoader loader)
    {
        var template = loader.Load<SceneObject>("SoundManager", "SoundManager");
        if (template == null)
            return;
        // Nobody may have asked for the first player yet, and then it is not the instance.
        var first = SceneObject.Find("SoundManager_TMP");
        if (first != null)
            first.End();
        kx_SystemSound.DestroyInstance();
        var user = UserPrefs.Instance.User;
        var player = template.Clone().Get<kx_SystemSound>();
        player.SetVolumeBgm(user.BGMVolume / 5f);
        player.SetVolumeSe(user.SEVolume / 5f);
        player.SetVolumeVoice(user.VoiceVolume / 5f);
        player.PlaySe("SE_COMPLETE");
    }

    /// <summary>Opens the downloaded atlases here, where the player waits anyway.</summary>
    static void LoadIcons(AssetBundleLoader loader)
    {
        CardIcon.DestroyInstance();
        _ = CardIcon.Instance;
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
