namespace Velmira.Tests.Shell;

/// <summary>Tests the screen that downloads the content before the title.</summary>
public sealed class DownloadScreenTests : IDisposable
{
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
        content.AddBundle(ContentServer.VersionFile,
            (ContentServer.VersionFile + ".txt", "apri,year,month,day,hour,minute,second,comment\n3,2026,4,1,12,0,0,\n"));
        content.AddBundles(AssetBundleLoader.GetInstance().BundleList);
    }

    static kx_SceneManager SceneManager => SceneObject.Find<kx_SceneManager>();

    public void Dispose()
    {
        host.Dispose();
        content.Dispose();
    }

    [Fact]
    public void Screen_shows_the_progress()
    {
        Open();
        Assert.Equal("0%", host.Text("RateLabel"));

        WaitForTitle();
        Assert.Equal("100%", host.Text("RateLabel"));
        Assert.Equal(1, host.Get("DownloadGauge").Get<Slider>().Value);
    }

    [Fact]
    public void Title_and_text_of_a_random_hint_match()
    {
        Open();

        // For example, "title 1" belongs to "text 1".
        string number = host.Text("HintTitle")["title ".Length..];
        Assert.Equal("text " + number, host.Text("HintText"));
    }

    [Fact]
    public void Completed_download_is_not_checked_again()
    {
        Open();
        WaitForTitle();

        Assert.False(AssetBundleLoader.GetInstance().CheckVersion());
    }

    [Fact]
    public void Device_stays_awake_only_during_the_download()
    {
        Open();
        Assert.True(Device.KeepAwake);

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
        const string Template =
            """<Object Name="Downloaded"><kx_SystemSound><ClipSe><Item name="SE_COMPLETE" clip="Sound/Se/SE_COMPLETE"/></ClipSe></kx_SystemSound></Object>""";
        content.AddBundle("SoundManager", ("SoundManager.xml", Template));
        kx_SystemSound builtInPlayer = kx_SystemSound.Instance;

        Open();
        WaitForTitle();

        Assert.True(builtInPlayer == null, "The built-in player should be destroyed.");
        Assert.Equal("Downloaded", kx_SystemSound.Instance.Self.Name);
        // The new player plays this sound when the download is complete.
        Assert.Contains("SE_COMPLETE", host.PlayedClips);
    }

    [Fact]
    public void Downloaded_sound_player_uses_the_volume_settings_of_the_player()
    {
        content.AddBundle("SoundManager", ("SoundManager.xml", """<Object><kx_SystemSound/></Object>"""));
        UserPrefs.Instance.User.SEVolume = 2;

        Open();
        WaitForTitle();

        Assert.Equal(2f / UserData.MaxVolume, kx_SystemSound.Instance.GetMasterVolumeSe());
    }

    [Fact]
    public void Built_in_sound_player_stays_if_none_is_downloaded()
    {
        kx_SystemSound builtInPlayer = kx_SystemSound.Instance;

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

        // Developer labels are named after their text.
        Assert.True(host.Get(CoLogoMain.DownloadURL).IsShown);
    }

    [Theory]
    [InlineData("BM.data", "Retry")]
    [InlineData("AssetBundleVersion.assetBundle", "CacheClear")]
    public void Screen_reopens_if_the_bundle_list_or_version_cannot_be_downloaded(string file, string button)
    {
        OpenWithFailingDownload(file);

        host.Tap(button);

        host.RunUntil(static () => SceneManager.GetLoadScene() == "BundleLoading");
        WaitForTitle();
        Assert.False(AssetBundleLoader.GetInstance().IsContainsErrors());
    }

    [Fact]
    public void Game_restarts_if_a_bundle_cannot_be_downloaded()
    {
        OpenWithFailingDownload("Config.assetBundle");

        host.Tap("Retry");

        host.RunUntil(static () => SceneManager.GetLoadScene() != null);
        Assert.Equal("CoLogo", SceneManager.GetLoadScene());
    }

    [Fact]
    public void Incomplete_content_is_checked_again_at_the_next_start()
    {
        // Without the setting assetbundle_error_check, the title opens even if bundles are missing.
        WebMasterData.Instance.Master.masterGameConfig.Clear();
        content.Files["Config.assetBundle"] = null;

        Open();
        WaitForTitle();

        Assert.True(AssetBundleLoader.GetInstance().CheckVersion());
    }

    /// <summary>Opens the screen and waits for the error dialog. The file is only available again afterwards.</summary>
    void OpenWithFailingDownload(string file)
    {
        byte[]? contents = content.Files[file];
        content.Files[file] = null;
        Open();
        host.RunUntil(static () => CommonDialog.Instance.IsOpen());
        Assert.Equal("Download failed", CommonDialog.Instance.Title.Text);

        content.Files[file] = contents;
        host.RunFrames();
    }

    void WaitForTitle() => host.RunUntil(static () => SceneManager.GetLoadScene() == "Title");

    void Open()
    {
        SceneManager.LoadSceneRoot("BundleLoading");
        host.RunUntil(static () => Scenes.Active == "BundleLoading");
        host.RunFrames();
    }
}
