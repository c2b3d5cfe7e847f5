using static Velmira.Tests.Shell.ContentServer;

namespace Velmira.Tests.Shell;

public sealed class DownloadScreenTests : IDisposable
{
    const string Version = "apri,year,month,day,hour,minute,second,comment\n3,2026,4,1,12,0,0,\n";

    readonly TestHost host = new("TestSystem");
    readonly ContentServer content = new();

    public DownloadScreenTests()
    {
        MasterTables.LoadJson("""
            "masterMessage":[{"id":"msg_ht_0001","message":"title 1"},{"id":"msg_hd_0001","message":"text 1"},
            {"id":"msg_ht_0002","message":"title 2"},{"id":"msg_hd_0002","message":"text 2"},{"id":"msg_lb_0185","message":"no data"}],
            "masterGameConfig":[{"name":"assetbundle_cach_size","value":"3000"},{"name":"assetbundle_error_check","value":"1"}]
            """);
        AssetBundleLoader.GetInstance().BundleList = ["Config", "SoundManager"];
        content.AddBundles("AssetBundleVersion", "Config", "SoundManager");
        content.Files["AssetBundleVersion.assetBundle"] = Zip(("AssetBundleVersion.txt", Version));
    }

    static kx_SceneManager SceneManager => SceneObject.Find<kx_SceneManager>();

    public void Dispose()
    {
        host.Dispose();
        content.Dispose();
    }

    [Fact]
    public void Screen_downloads_everything_and_replaces_the_sound_player()
    {
        var firstPlayer = kx_SystemSound.Instance;
        content.Files["SoundManager.assetBundle"] = Zip(("SoundManager.xml",
            """<Object Name="Delivered"><kx_SystemSound><ClipSe><Item name="SE_COMPLETE" clip="Sound/Se/SE_COMPLETE"/></ClipSe></kx_SystemSound></Object>"""));
        UserPrefs.Instance.User.SEVolume = 5;
        Open();
        Assert.Equal("0%", host.Text("RateLabel"));
        // The hint is random, but its title and text belong together.
        Assert.Equal(host.Text("HintText"), host.Text("HintTitle").Replace("title", "text"));

        host.RunUntil(() => SceneManager.GetLoadScene() == "Title");
        Assert.Equal("100%", host.Text("RateLabel"));
        Assert.Equal(3000L << 20, BundleCache.Limit);
        Assert.False(Device.KeepAwake);
        Assert.Equal("Delivered", kx_SystemSound.Instance.Self.Name);
        Assert.Equal(1, kx_SystemSound.Instance.GetMasterVolumeSe());
        Assert.True(firstPlayer == null, "The first player should be destroyed.");
        Assert.Contains("SE_COMPLETE", host.PlayedClips);
        Assert.False(AssetBundleLoader.GetInstance().CheckVersion());
        Assert.Equal(1, host.Get("DownloadGauge").Get<Slider>().Value);
    }

    [Fact]
    public void First_sound_player_stays_if_none_is_delivered()
    {
        var firstPlayer = kx_SystemSound.Instance;
        Open();
        host.RunUntil(() => SceneManager.GetLoadScene() == "Title");
        Assert.True(firstPlayer != null, "The first player should not be destroyed.");
        Assert.Same(firstPlayer, kx_SystemSound.Instance);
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
    [InlineData("BM.data", "Retry", "BundleLoading")]
    [InlineData("AssetBundleVersion.assetBundle", "CacheClear", "BundleLoading")]
    [InlineData("Config.assetBundle", "Retry", "CoLogo")]
    public void Failed_download_can_be_retried(string file, string button, string nextScene)
    {
        byte[]? contents = content.Files[file];
        content.Files[file] = null;
        Open();
        host.RunUntil(() => CommonDialog.Instance.IsOpen());
        Assert.Equal("no data", CommonDialog.Instance.Title.Text);
        host.RunFrames();
        content.Files[file] = contents;
        host.Tap(button);
        host.RunUntil(() => SceneManager.GetLoadScene() == nextScene);

        if (nextScene == "BundleLoading")
        {
            host.RunUntil(() => SceneManager.GetLoadScene() == null);
            AssetBundleLoader.GetInstance().BundleList = ["Config"];
            host.RunUntil(() => SceneManager.GetLoadScene() == "Title");
        }
    }

    [Fact]
    public void Incomplete_content_is_checked_again_at_the_next_start()
    {
        WebMasterData.Instance.Master.masterGameConfig.Clear();
        content.Files["Config.assetBundle"] = null;
        Open();
        host.RunUntil(() => SceneManager.GetLoadScene() == "Title");
        Assert.True(AssetBundleLoader.GetInstance().CheckVersion());
    }

    void Open()
    {
        SceneManager.LoadSceneRoot("BundleLoading");
        host.RunUntil(() => Scenes.Active == "BundleLoading");
        host.RunFrames();
    }
}
