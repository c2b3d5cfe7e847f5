using static Velmira.Tests.Shell.ContentServer;

namespace Velmira.Tests.Shell;

/// <summary>Tests the screen that downloads the content before the title.</summary>
public sealed class DownloadScreenTests : IDisposable
{
    const string VersionFile = "apri,year,month,day,hour,minute,second,comment\n3,2026,4,1,12,0,0,\n";

    const int CacheSizeInMegabytes = 3000;

    readonly TestHost host = new("TestSystem");
    readonly ContentServer content = new();

    public DownloadScreenTests()
    {
        MasterTables.LoadJson($$"""
            "masterMessage":[{"id":"msg_ht_0001","message":"title 1"},{"id":"msg_hd_0001","message":"text 1"},
            {"id":"msg_ht_0002","message":"title 2"},{"id":"msg_hd_0002","message":"text 2"},
            {"id":"msg_lb_0{{MessageId.DownloadFailed}}","message":"Download failed"}],
            "masterGameConfig":[{"name":"assetbundle_cach_size","value":"{{CacheSizeInMegabytes}}"},{"name":"assetbundle_error_check","value":"1"}]
            """);
        AssetBundleLoader.GetInstance().BundleList = ["Config", "SoundManager"];
        content.AddBundles("AssetBundleVersion", "Config", "SoundManager");
        content.Files["AssetBundleVersion.assetBundle"] = Zip(("AssetBundleVersion.txt", VersionFile));
    }

    static kx_SceneManager SceneManager => SceneObject.Find<kx_SceneManager>();

    public void Dispose()
    {
        host.Dispose();
        content.Dispose();
    }

    [Fact]
    public void Screen_shows_the_progress_and_a_random_hint()
    {
        Open();
        Assert.Equal("0%", host.Text("RateLabel"));
        string hintTitle = host.Text("HintTitle");
        Assert.Equal(hintTitle.Replace("title", "text"), host.Text("HintText"));

        WaitForTitle();
        Assert.Equal("100%", host.Text("RateLabel"));
        Assert.Equal(1, host.Get("DownloadGauge").Get<Slider>().Value);
    }

    [Fact]
    public void Completed_download_is_not_checked_again()
    {
        Open();
        WaitForTitle();
        Assert.False(AssetBundleLoader.GetInstance().CheckVersion());
    }

    [Fact]
    public void Device_may_sleep_again_after_the_download()
    {
        Open();
        WaitForTitle();
        Assert.False(Device.KeepAwake);
    }

    [Fact]
    public void Master_data_determines_the_cache_size()
    {
        Open();
        Assert.Equal(CacheSizeInMegabytes * 1024L * 1024, BundleCache.Limit);
    }

    [Fact]
    public void Downloaded_sound_player_replaces_the_built_in_one()
    {
        var builtInPlayer = kx_SystemSound.Instance;
        content.Files["SoundManager.assetBundle"] = Zip(("SoundManager.xml",
            """<Object Name="Downloaded"><kx_SystemSound><ClipSe><Item name="SE_COMPLETE" clip="Sound/Se/SE_COMPLETE"/></ClipSe></kx_SystemSound></Object>"""));
        UserPrefs.Instance.User.SEVolume = UserData.MaxVolume;

        Open();
        WaitForTitle();

        Assert.True(builtInPlayer == null, "The built-in player should be destroyed.");
        Assert.Equal("Downloaded", kx_SystemSound.Instance.Self.Name);
        Assert.Equal(1, kx_SystemSound.Instance.GetMasterVolumeSe());
        Assert.Contains("SE_COMPLETE", host.PlayedClips);
    }

    [Fact]
    public void Built_in_sound_player_stays_if_none_is_downloaded()
    {
        var builtInPlayer = kx_SystemSound.Instance;
        Open();
        WaitForTitle();
        Assert.True(builtInPlayer != null, "The built-in player should not be destroyed.");
        Assert.Same(builtInPlayer, kx_SystemSound.Instance);
    }

    [Fact]
    public void Developers_see_the_download_url()
    {
        Settings.Developer = true;
        Open();
        Settings.Developer = false;
        Assert.True(host.Get(CoLogoMain.DownloadURL).IsShown);
    }

    [Theory]
    [InlineData("BM.data", "Retry")]
    [InlineData("AssetBundleVersion.assetBundle", "CacheClear")]
    public void Screen_reopens_if_the_bundle_list_or_version_cannot_be_downloaded(string file, string button)
    {
        FailAndRetry(file, button);
        host.RunUntil(() => SceneManager.GetLoadScene() == "BundleLoading");

        host.RunUntil(() => SceneManager.GetLoadScene() == null);
        AssetBundleLoader.GetInstance().BundleList = ["Config"];
        WaitForTitle();
    }

    [Fact]
    public void Game_restarts_if_a_bundle_cannot_be_downloaded()
    {
        FailAndRetry("Config.assetBundle", "Retry");
        host.RunUntil(() => SceneManager.GetLoadScene() == "CoLogo");
    }

    [Fact]
    public void Incomplete_content_is_checked_again_at_the_next_start()
    {
        // Without this table, the screen ignores missing bundles.
        WebMasterData.Instance.Master.masterGameConfig.Clear();
        content.Files["Config.assetBundle"] = null;
        Open();
        WaitForTitle();
        Assert.True(AssetBundleLoader.GetInstance().CheckVersion());
    }

    /// <summary>Lets a download fail, then makes the file available and taps a button in the error dialog.</summary>
    void FailAndRetry(string file, string button)
    {
        byte[]? contents = content.Files[file];
        content.Files[file] = null;
        Open();
        host.RunUntil(() => CommonDialog.Instance.IsOpen());
        Assert.Equal("Download failed", CommonDialog.Instance.Title.Text);

        host.RunFrames();
        content.Files[file] = contents;
        host.Tap(button);
    }

    void WaitForTitle() => host.RunUntil(() => SceneManager.GetLoadScene() == "Title");

    void Open()
    {
        SceneManager.LoadSceneRoot("BundleLoading");
        host.RunUntil(() => Scenes.Active == "BundleLoading");
        host.RunFrames();
    }
}
