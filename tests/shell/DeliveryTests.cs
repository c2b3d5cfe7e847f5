using static Velmira.Tests.Shell.ContentServer;

namespace Velmira.Tests.Shell;

/// <summary>Tests the download of bundles from a web server, and how the game finds assets in them.</summary>
public sealed class DeliveryTests : IDisposable
{
    /// <summary>The file that lists all bundles. It's always requested first.</summary>
    const string BundleList = "BM";

    const string VersionHeader = "apri,year,month,day,hour,minute,second,comment";
    const string OldVersionHeader = "year,month,day,hour,minute,second,comment";
    const string InvalidVersion = "??????";

    readonly TestHost host = new("TestSystem", "RoomA");
    readonly ContentServer content = new();

    static DownloadManager Downloads => DownloadManager.Instance;

    static AssetBundleLoader Loader => AssetBundleLoader.GetInstance();

    public void Dispose()
    {
        host.Dispose();
        content.Dispose();
    }

    [Fact]
    public void Bundles_load_by_priority_but_only_after_their_parents()
    {
        content.AddBundle("low", priority: 0);
        content.AddBundle("high1", priority: 5);
        content.AddBundle("high2", priority: 5);
        content.AddBundle("child", priority: 9, parent: "parent");
        content.AddBundle("parent", priority: 0, parent: "grandparent");
        content.AddBundle("grandparent", priority: 1);

        // Requesting a bundle twice must not download it twice.
        StartDownloads("low", "high1", "high2", "child", "low");
        WaitForDownloads();

        Assert.Equal([BundleList, "high1", "high2", "grandparent", "low", "parent", "child"], content.RequestedNames);
        Assert.Equal(6, Downloads.DownloadCnt);
        Assert.Equal("child", ReadText("child"));
    }

    [Fact]
    public void Progress_ignores_files_that_are_not_bundles()
    {
        content.AddBundles("file");
        StartDownloads("file");
        WaitForDownloads();
        Assert.Equal(1, Downloads.ProgressOfBundles(["file.assetBundle", "no.txt"]));
    }

    [Fact]
    public void Failed_bundle_is_tried_three_times_and_fails_its_children()
    {
        content.AddBundles("parent", "other");
        content.AddBundle("child", parent: "parent");
        content.Files["parent.assetBundle"] = null;

        StartDownloads("child", "other");
        WaitForDownloads();

        Assert.Equal(3, content.RequestedNames.Count(name => name == "parent"));
        Assert.NotNull(Downloads.GetError("parent.assetBundle"));
        Assert.Equal(Downloads.GetError("parent.assetBundle"), Downloads.GetError("child.assetBundle"));
        Assert.True(IsDownloaded("other"));
    }

    [Fact]
    public void Unknown_bundle_is_not_requested()
    {
        content.AddBundles("file");
        host.RunUntil(() => Downloads.ConfigLoaded);
        StartDownloads("unknown");
        Assert.False(Downloads.IsBusy);
    }

    [Fact]
    public void Download_can_be_stopped_before_the_bundle_list_is_loaded()
    {
        content.AddBundles("file");
        StartDownloads("file");
        Assert.True(IsRequested("file"));

        Downloads.StopDownload("file.assetBundle");
        host.RunUntil(() => Downloads.ConfigLoaded);
        Assert.False(IsRequested("file"));
    }

    [Fact]
    public void Download_can_be_stopped_during_the_transfer_and_restarted()
    {
        content.AddBundles("stopped", "other");
        host.RunUntil(() => Downloads.ConfigLoaded);

        host.HoldResponses = true;
        StartDownloads("stopped", "other");
        host.RunFrames(2);
        Downloads.StopDownload("stopped.assetBundle");
        host.HoldResponses = false;
        WaitForDownloads();
        Assert.False(IsDownloaded("stopped"));
        Assert.True(IsDownloaded("other"));

        StartDownloads("stopped");
        WaitForDownloads();
        Assert.True(IsDownloaded("stopped"));
    }

    [Fact]
    public void Discarded_bundle_can_be_downloaded_again()
    {
        content.AddBundles("file");
        StartDownloads("file");
        WaitForDownloads();

        Downloads.DisposeTransfer("file.assetBundle");
        Assert.False(IsDownloaded("file"));
        Assert.False(IsRequested("file"));

        StartDownloads("file");
        WaitForDownloads();
        Assert.Equal("file", ReadText("file"));
    }

    [Fact]
    public void Bundles_with_circular_parents_still_load()
    {
        content.AddBundle("hen", parent: "egg");
        content.AddBundle("egg", parent: "hen");
        StartDownloads("hen");
        WaitForDownloads();
        Assert.True(IsDownloaded("hen"));
    }

    [Theory]
    [InlineData("")]
    [InlineData("/etc/")]
    [InlineData("file:///etc/")]
    public void Invalid_root_url_is_reported_as_an_error(string url)
    {
        CoLogoMain.DownloadURL = url;
        host.RunUntil(() => Downloads.ConfigError != null);
        Assert.False(Downloads.ConfigLoaded);
    }

    [Fact]
    public void Corrupted_bundle_list_is_reported_as_an_error()
    {
        content.Files["BM.data"] = Zip(("BundleData.txt", "[]"), ("BuildStates.txt", "<html>"));
        host.RunUntil(() => Downloads.ConfigError != null);
        Assert.False(Downloads.ConfigLoaded);
    }

    [Fact]
    public void Loader_finishes_after_the_last_bundle()
    {
        content.AddBundles("AssetBundleVersion", "a", "b");
        content.AddBundle("urgent", priority: 9);

        Download("a", "b", "urgent");

        Assert.Equal([BundleList, "AssetBundleVersion", "urgent", "a", "b"], content.RequestedNames);
        Assert.All(["a", "b", "urgent"], name => Assert.NotNull(Loader.Load<TextAsset>(name, name)));
        Assert.Equal(100, Loader.GetDownloadRate());
        Assert.False(Loader.IsContainsErrors());
    }

    [Fact]
    public void Asset_names_cannot_contain_a_path()
    {
        content.AddBundles("AssetBundleVersion", "a");
        Download("a");
        Assert.Null(Loader.Load<TextAsset>("a", "../a"));
    }

    [Fact]
    public void Test_list_replaces_the_list_of_bundles()
    {
        content.AddBundles("AssetBundleVersion", "a", "b");
        Download("a", "b");

        Loader.TestList = ["b"];
        Loader.UseTestList = true;
        Loader.StartDownload(wait_dl: true);
        host.RunUntil(Loader.IsFinish);

        Assert.Equal(1, Loader.GetDownloadStep());
        Assert.Equal(1, Loader.GetDownloadStepMax());
    }

    [Fact]
    public void Bundles_can_be_requested_before_the_list_is_loaded()
    {
        content.AddBundles("a");
        Loader.BundleList = ["a"];
        Loader.StartDownload(wait_dl: false);
        host.RunUntil(Loader.IsFinish);
        Assert.Equal("a", Loader.Load<TextAsset>("a", "a")?.Text);
    }

    [Fact]
    public void Content_counts_as_new_until_it_is_fully_downloaded()
    {
        DownloadVersionFile("3,2017,2,1,12,0,0,first");
        Assert.True(Loader.CheckVersion());
        Assert.True(Loader.CheckVersion(), "The version is known now, but its download isn't complete.");

        Loader.SaveAfterVersion();
        Assert.False(Loader.CheckVersion());
        Assert.Equal("DATE" + new DateTime(2017, 2, 1, 12, 0, 0).Ticks, Prefs.GetString("VersionInfo"));

        Prefs.Set("VersionAfterInfo", "DATE" + long.MaxValue);
        Assert.True(Loader.CheckVersion(), "The last complete download was another version.");
    }

    [Fact]
    public void Clearing_the_cache_also_forgets_the_version()
    {
        DownloadVersionFile("3,2017,2,1,12,0,0,first");
        Loader.CheckVersion();

        Assert.True(Loader.ClearCache());
        Assert.False(Prefs.Has("VersionInfo"));
        Assert.False(Loader.IsReady());
    }

    [Theory]
    [InlineData(VersionHeader, "3,2017,2,1,12,0,0,", "3,2017,02,01,12,00,00,")]
    [InlineData(OldVersionHeader, "2017,2,1,12,0,0,3,", "0,2017,02,01,12,00,00,")]
    [InlineData(VersionHeader, "3,2017,13,1,12,0,0,", InvalidVersion)]
    [InlineData("date", "3,2017,2,1,12,0,0,", InvalidVersion)]
    [InlineData(VersionHeader, "3,2017,2,1,12,0,0", InvalidVersion)]
    public void Old_and_new_version_files_can_be_read(string header, string data, string expected) =>
        Assert.Equal(expected, AssetBundleVersion.Create(header, data).GetDataLine());

    [Fact]
    public void Bundles_in_the_search_order_come_first()
    {
        // The width of a texture shows which bundle it comes from.
        const int WidthInB = 3, WidthInBanner = 2;
        content.AddBundles("AssetBundleVersion", "Config", "A_png", "B_png", "Banner");
        SetSearchOrder("A", "B");
        content.Files["A_png.assetBundle"] = Zip(("other.png", CreatePng(9)));
        content.Files["B_png.assetBundle"] = Zip(("both.png", CreatePng(WidthInB)));
        content.Files["Banner.assetBundle"] = Zip(("both.png", CreatePng(WidthInBanner)), ("own.png", CreatePng(WidthInBanner)));

        Download("Config", "A_png", "B_png", "Banner");
        CommonResourceLoad.Init();

        Assert.Equal(WidthInB, CommonResourceLoad.LoadTextureBanner("both")!.Width);
        Assert.Equal(WidthInBanner, CommonResourceLoad.LoadTextureBanner("own")!.Width);
    }

    [Fact]
    public void Card_textures_come_from_encrypted_bundles_only()
    {
        content.AddBundles("AssetBundleVersion", "Config", "A_png", "A_crypto", "Card");
        SetSearchOrder("A");
        content.Files["A_png.assetBundle"] = Zip(("plain.png", CreatePng(3)));
        content.Files["A_crypto.assetBundle"] = Zip(("secret.bytes", new kxpackage_CryptoHelper().Encrypt(CreatePng(4))));

        Download("Config", "A_png", "A_crypto", "Card");
        CommonResourceLoad.Init();

        Assert.Equal(4, CommonResourceLoad.LoadTextureCard("secret")!.Width);
        Assert.Null(CommonResourceLoad.LoadTextureCard("plain"));
    }

    [Fact]
    public void Missing_texture_is_null_before_and_after_the_download()
    {
        Assert.Null(CommonResourceLoad.LoadTextureBanner("missing"));

        content.AddBundles("AssetBundleVersion", "Banner");
        Download("Banner");
        Assert.Null(CommonResourceLoad.LoadTextureBanner(""));
    }

    [Fact]
    public void Downloaded_song_replaces_built_in_music_with_the_same_id()
    {
        const int MenuMusic = 4, StageMusic = 5, UnknownSong = 11;
        byte[] bundleFile = File.ReadAllBytes(Path.Combine(BuiltContent.Folder, "Bundles", "RhythmBgm1.assetBundle"));
        byte[] song = Bundle.Open(bundleFile)!.Load<TextAsset>("bgm_1").Bytes;
        content.AddBundles("AssetBundleVersion", $"RhythmBgm{MenuMusic}");
        content.Files[$"RhythmBgm{MenuMusic}.assetBundle"] = Zip(($"bgm_{MenuMusic}.bytes", song));

        Download($"RhythmBgm{MenuMusic}");

        // The song is between 70 and 80 seconds long.
        Assert.InRange(CommonResourceLoad.LoadBgmRhythm(MenuMusic)!.Length, 70, 80);
        Assert.Same(Resources.Load<AudioClip>("Sound/Bgm/PAZ_NORMAL"), CommonResourceLoad.LoadBgmRhythm(StageMusic));
        Assert.Null(CommonResourceLoad.LoadBgmRhythm(UnknownSong));
    }

    [Fact]
    public void Bars_created_before_the_download_get_their_background_later()
    {
        const int HeaderWidth = 5, FooterWidth = 6;
        content.AddBundles("AssetBundleVersion", "HeaderFooter");
        content.Files["HeaderFooter.assetBundle"] =
            Zip(("MAN_header_panel2.png", CreatePng(HeaderWidth)), ("MAN_footer_panel2.png", CreatePng(FooterWidth)));
        var headerBackground = Header.Instance.Self.Child(0).Get<Picture>();
        var footerBackground = Footer.Instance.Self.Child(0).Get<Picture>();

        Download("HeaderFooter");
        Bars.Open();

        Assert.Equal(HeaderWidth, headerBackground.Texture?.Width);
        Assert.Equal(FooterWidth, footerBackground.Texture?.Width);
    }

    [Fact]
    public void Queued_textures_load_one_per_frame()
    {
        const int BannerWidth = 2, PlaceholderWidth = 7;
        DownloadBanner("banner", BannerWidth);
        CommonResourceLoadObj.Instance.SetFailedTexture(Texture.FromImage(CreatePng(PlaceholderWidth)));
        Picture first = AddPicture(), destroyed = AddPicture(), missing = AddPicture(), last = AddPicture();

        CommonResourceLoad.LoadTextureBanner("banner", first);
        CommonResourceLoad.LoadTextureBanner("banner", destroyed);
        CommonResourceLoad.LoadTextureBanner("unknown", missing);
        CommonResourceLoad.LoadTextureBanner("banner", last);
        Assert.Equal(BannerWidth, first.Texture?.Width);
        Assert.All([destroyed, missing, last], static picture => Assert.Null(picture.Texture));

        destroyed.Self.End();
        host.RunFrames(2);
        Assert.Equal(PlaceholderWidth, missing.Texture?.Width);

        host.RunFrames(2);
        Assert.Equal(BannerWidth, last.Texture?.Width);

        static Picture AddPicture() => new SceneObject("picture").Add<Picture>();
    }

    [Fact]
    public void Row_hidden_while_its_banner_is_queued_loads_it_when_shown_again()
    {
        DownloadBanner("banner", width: 2);
        SceneObject first = AddRow(), second = AddRow(), hidden = AddRow();

        // This frame loads the first banner and queues the others.
        host.RunFrames();
        hidden.SetActive(false);
        host.RunFrames(5);
        Assert.True(HasBanner(first));
        Assert.True(HasBanner(second));
        Assert.False(HasBanner(hidden));

        hidden.SetActive(true);
        host.RunFrames(2);
        Assert.True(HasBanner(hidden));

        static SceneObject AddRow()
        {
            var row = new SceneObject("row");
            row.Add<Picture>();
            row.Add<RowPicture>().Path = "banner";
            return row;
        }

        static bool HasBanner(SceneObject row) => row.Get<Picture>().Texture != null;
    }

    [Fact]
    public void Navigator_plays_one_line_at_a_time_at_the_voice_volume()
    {
        const int UnknownLine = 99;
        byte[] clip = Resources.Load<TextAsset>("Sound/Se/SE_OK").Bytes;
        content.AddBundles("AssetBundleVersion", "Config", "Main_native");
        SetSearchOrder("Main");
        content.Files["Main_native.assetBundle"] = Zip(("VO_EX_007.ogg", clip), ("VO_EX_016.ogg", clip));
        Download("Config", "Main_native");
        CommonResourceLoad.Init();
        UserPrefs.Instance.User.VoiceVolume = 2;

        CommonVoice.PlayNavi(7);
        CommonVoice.PlayNavi(16);
        CommonVoice.PlayNavi(UnknownLine);

        var source = SceneObject.Find<CommonVoice>().Get<AudioSource>();
        Assert.Equal("VO_EX_016", source.Clip.Name);
        Assert.Equal(2f / UserData.MaxVolume, source.Volume);
        Assert.True(source.IsPlaying);
    }

    static byte[] CreatePng(int width)
    {
        using var picture = new SkiaSharp.SKBitmap(width, 1);
        return picture.Encode(SkiaSharp.SKEncodedImageFormat.Png, 100).ToArray();
    }

    static void StartDownloads(params string[] bundles)
    {
        foreach (string name in bundles) Downloads.StartDownload(name + ".assetBundle");
    }

    static bool IsRequested(string bundle) => Downloads.IsUrlRequested(bundle + ".assetBundle");

    static bool IsDownloaded(string bundle) => Downloads.GetTransfer(bundle + ".assetBundle") != null;

    /// <summary>Returns the text in a downloaded bundle, which is its name.</summary>
    static string ReadText(string bundle) => Downloads.GetTransfer(bundle + ".assetBundle")!.Bundle!.Load<TextAsset>(bundle).Text;

    void WaitForDownloads() => host.RunUntil(() => Downloads.ConfigLoaded && !Downloads.IsBusy);

    /// <summary>Makes the game download the version file and these bundles.</summary>
    void Download(params string[] bundles) => ContentServer.Download(host, bundles);

    void DownloadVersionFile(string version)
    {
        content.AddBundles("AssetBundleVersion");
        content.Files["AssetBundleVersion.assetBundle"] = Zip(("AssetBundleVersion.txt", $"{VersionHeader}\n{version}\n"));
        Download();
    }

    void DownloadBanner(string name, int width)
    {
        content.AddBundles("AssetBundleVersion", "Banner");
        content.Files["Banner.assetBundle"] = Zip((name + ".png", CreatePng(width)));
        Download("Banner");
    }

    /// <summary>Sets the folders whose bundles the game searches first.</summary>
    void SetSearchOrder(params string[] folders) =>
        content.Files["Config.assetBundle"] = Zip(("AssetBundleSearchOrder.txt", $"folder\n{string.Join('\n', folders)}\n"));
}
