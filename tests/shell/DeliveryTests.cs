namespace Velmira.Tests.Shell;

/// <summary>Tests the download of bundles from a web server, and how the game finds assets in them.</summary>
public sealed class DeliveryTests : IDisposable
{
    /// <summary>The file that lists all bundles. It's always requested first.</summary>
    const string BundleList = "BM";

    const string VersionHeader = "apri,year,month,day,hour,minute,second,comment";
    const string OldVersionHeader = "year,month,day,hour,minute,second,comment";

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
        // The order of this list must not matter, so it differs from the expected one.
        content.AddBundle("low", priority: 0);
        content.AddBundle("high1", priority: 5);
        content.AddBundle("high2", priority: 5);
        content.AddBundle("child", priority: 9, parent: "parent");
        content.AddBundle("parent", priority: 0, parent: "grandparent");
        content.AddBundle("grandparent", priority: 1);

        StartDownloads("low", "high1", "high2", "child");
        WaitForDownloads();

        Assert.Equal([BundleList, "high1", "high2", "grandparent", "low", "parent", "child"], content.RequestedNames);
        Assert.Equal(6, Downloads.DownloadCnt);
        Assert.Equal("child", ReadText("child"));
    }

    [Fact]
    public void Bundle_requested_twice_is_downloaded_once()
    {
        content.AddBundles("file");

        StartDownloads("file", "file");
        WaitForDownloads();

        Assert.Equal([BundleList, "file"], content.RequestedNames);
    }

    [Fact]
    public void Progress_includes_the_parents_of_a_bundle()
    {
        content.AddBundles("parent");
        content.AddBundle("child", parent: "parent");
        MakeUnavailable("child");

        StartDownloads("child");
        WaitForDownloads();

        Assert.Equal(0.5f, Downloads.ProgressOfBundles(["child.assetBundle"]));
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
    public void Download_fails_after_three_attempts()
    {
        content.AddBundles("file");
        MakeUnavailable("file");

        StartDownloads("file");
        WaitForDownloads();

        Assert.Equal([BundleList, "file", "file", "file"], content.RequestedNames);
        Assert.NotNull(GetError("file"));
    }

    [Fact]
    public void Failed_bundle_fails_its_children_but_no_other_bundles()
    {
        content.AddBundles("parent", "other");
        content.AddBundle("child", parent: "parent");
        MakeUnavailable("parent");

        StartDownloads("child", "other");
        WaitForDownloads();

        Assert.NotNull(GetError("child"));
        Assert.Equal(GetError("parent"), GetError("child"));
        Assert.True(IsDownloaded("other"));
    }

    [Fact]
    public void Unknown_bundle_is_not_requested()
    {
        host.RunUntil(static () => Downloads.ConfigLoaded);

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

        host.RunUntil(static () => Downloads.ConfigLoaded);
        Assert.False(IsRequested("file"));
    }

    [Fact]
    public void Download_can_be_stopped_during_the_transfer_and_restarted()
    {
        content.AddBundles("stopped", "other");
        host.RunUntil(static () => Downloads.ConfigLoaded);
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

        host.RunUntil(static () => Downloads.ConfigError != null);

        Assert.False(Downloads.ConfigLoaded);
    }

    [Fact]
    public void Corrupted_bundle_list_is_reported_as_an_error()
    {
        content.Files["BM.data"] = ContentServer.Zip(("BundleData.txt", "[]"), ("BuildStates.txt", "<html>"));

        host.RunUntil(static () => Downloads.ConfigError != null);

        Assert.False(Downloads.ConfigLoaded);
    }

    [Fact]
    public void Loader_waits_for_all_bundles_even_if_the_last_one_is_downloaded_first()
    {
        string[] bundles = ["a", "b", "last"];
        content.AddBundles("a", "b");
        content.AddBundle("last", priority: 9);

        Download(bundles);

        Assert.Equal([BundleList, ContentServer.VersionFile, "last", "a", "b"], content.RequestedNames);
        Assert.All(bundles, static name => Assert.NotNull(Loader.Load<TextAsset>(name, name)));
        Assert.Equal(100, Loader.GetDownloadRate());
        Assert.False(Loader.IsContainsErrors());
    }

    [Fact]
    public void Asset_names_cannot_contain_a_path()
    {
        content.AddBundles("a");
        Download("a");

        Assert.NotNull(Loader.Load<TextAsset>("a", "a"));
        Assert.Null(Loader.Load<TextAsset>("a", "../a"));
    }

    [Fact]
    public void Test_list_replaces_the_list_of_bundles()
    {
        content.AddBundles("a", "b");
        Loader.BundleList = ["a"];
        Loader.TestList = ["b"];
        Loader.UseTestList = true;

        Loader.StartDownload(wait_dl: true);
        host.RunUntil(Loader.IsFinish);

        Assert.Equal([BundleList, "b"], content.RequestedNames);
        Assert.Equal(1, Loader.GetDownloadStep());
        Assert.Equal(1, Loader.GetDownloadStepMax());
    }

    [Fact]
    public void Loader_can_be_started_before_the_bundle_list_is_loaded()
    {
        content.AddBundles("a");
        Loader.BundleList = ["a"];
        Assert.False(Loader.IsConfigLoaded());

        Loader.StartDownload(wait_dl: false);
        host.RunUntil(Loader.IsFinish);

        Assert.Equal("a", Loader.Load<TextAsset>("a", "a")?.Text);
    }

    [Fact]
    public void Content_must_be_checked_until_this_version_is_downloaded_completely()
    {
        DownloadVersionFile("3,2017,2,1,12,0,0,first");

        Assert.True(Loader.CheckVersion(), "A new version should be checked.");
        Assert.True(Loader.CheckVersion(), "A version that is known but not downloaded completely should be checked.");

        Loader.SaveAfterVersion();
        Assert.False(Loader.CheckVersion(), "A completely downloaded version should not be checked again.");

        // This preference contains the last version that was downloaded completely.
        Prefs.Set("VersionAfterInfo", "DATE" + long.MaxValue);
        Assert.True(Loader.CheckVersion(), "The complete download of another version should not count.");
    }

    [Fact]
    public void Version_is_saved_as_its_date()
    {
        DownloadVersionFile("3,2017,2,1,12,0,0,first");

        Loader.CheckVersion();

        Assert.Equal("DATE" + new DateTime(2017, 2, 1, 12, 0, 0).Ticks, Prefs.GetString("VersionInfo"));
    }

    [Fact]
    public void Clearing_the_cache_also_deletes_the_saved_version()
    {
        DownloadVersionFile("3,2017,2,1,12,0,0,first");
        Loader.CheckVersion();
        Assert.True(Prefs.Has("VersionInfo"));

        Assert.True(Loader.ClearCache());

        Assert.False(Prefs.Has("VersionInfo"));
        Assert.False(Loader.IsReady());
    }

    [Theory]
    [InlineData(VersionHeader, "3,2017,2,1,12,0,0,", "3,2017,02,01,12,00,00,")]
    [InlineData(OldVersionHeader, "2017,2,1,12,0,0,3,", "0,2017,02,01,12,00,00,")] // The 3 is a comment.
    public void Old_and_new_version_files_can_be_read(string header, string data, string expected) =>
        Assert.Equal(expected, AssetBundleVersion.Create(header, data).GetDataLine());

    [Theory]
    [InlineData(VersionHeader, "3,2017,13,1,12,0,0,")] // There is no month 13.
    [InlineData(VersionHeader, "3,2017,2,1,12,0,0")] // The comment is missing.
    [InlineData("date", "3,2017,2,1,12,0,0,")]
    public void Invalid_version_file_gives_an_unknown_version(string header, string data)
    {
        const string UnknownVersion = "??????";
        Assert.Equal(UnknownVersion, AssetBundleVersion.Create(header, data).GetDataLine());
    }

    [Fact]
    public void Textures_in_the_search_order_replace_those_in_other_bundles()
    {
        // The width of a texture shows which bundle it comes from.
        const int OriginalWidth = 2, NewWidth = 3;
        content.AddBundle("Banner", ("replaced.png", CreatePng(OriginalWidth)), ("unchanged.png", CreatePng(OriginalWidth)));
        content.AddBundle("First_png", ("other.png", CreatePng(9)));
        content.AddBundle("Second_png", ("replaced.png", CreatePng(NewWidth)));

        DownloadWithSearchOrder(["First", "Second"], "Banner", "First_png", "Second_png");

        Assert.Equal(NewWidth, CommonResourceLoad.LoadTextureBanner("replaced")?.Width);
        Assert.Equal(OriginalWidth, CommonResourceLoad.LoadTextureBanner("unchanged")?.Width);
    }

    [Fact]
    public void Card_textures_come_from_encrypted_bundles_only()
    {
        const int Width = 4;
        content.AddBundle("New_png", ("plain.png", CreatePng(Width)));
        content.AddBundle("New_crypto", ("secret.bytes", new kxpackage_CryptoHelper().Encrypt(CreatePng(Width))));

        DownloadWithSearchOrder(["New"], "New_png", "New_crypto");

        Assert.Equal(Width, CommonResourceLoad.LoadTextureCard("secret")?.Width);
        Assert.Null(CommonResourceLoad.LoadTextureCard("plain"));
    }

    [Theory]
    [InlineData("missing")]
    [InlineData("")]
    public void Missing_texture_is_null_before_and_after_the_download(string name)
    {
        Assert.Null(CommonResourceLoad.LoadTextureBanner(name));

        DownloadBanner("banner");
        Assert.Null(CommonResourceLoad.LoadTextureBanner(name));
    }

    [Fact]
    public void Downloaded_song_replaces_built_in_music_with_the_same_id()
    {
        const int GachaMusic = 6;
        byte[] song = BuiltContent.Open("RhythmBgm1").Load<TextAsset>("bgm_1").Bytes;
        content.AddBundle($"RhythmBgm{GachaMusic}", ($"bgm_{GachaMusic}.bytes", song));

        Download($"RhythmBgm{GachaMusic}");

        // The built-in music is only 66 seconds long.
        const float SongLength = 75;
        Assert.Equal(SongLength, CommonResourceLoad.LoadBgmRhythm(GachaMusic)!.Length, tolerance: 5f);
    }

    [Fact]
    public void Built_in_music_is_used_if_no_song_with_its_id_is_downloaded()
    {
        const int StageMusic = 5, UnknownSong = 11;
        Download(bundles: []);

        Assert.Same(Resources.Load<AudioClip>("Sound/Bgm/PAZ_NORMAL"), CommonResourceLoad.LoadBgmRhythm(StageMusic));
        Assert.Null(CommonResourceLoad.LoadBgmRhythm(UnknownSong));
    }

    [Fact]
    public void Bars_created_before_the_download_get_their_background_later()
    {
        const int HeaderWidth = 5, FooterWidth = 6;
        content.AddBundle("HeaderFooter", ("MAN_header_panel2.png", CreatePng(HeaderWidth)), ("MAN_footer_panel2.png", CreatePng(FooterWidth)));
        var headerBackground = Header.Instance.Frame.Get<Picture>();
        var footerBackground = Footer.Instance.Frame.Get<Picture>();

        Download("HeaderFooter");
        Bars.Open();

        Assert.Equal(HeaderWidth, headerBackground.Texture?.Width);
        Assert.Equal(FooterWidth, footerBackground.Texture?.Width);
    }

    [Fact]
    public void Queued_textures_load_one_per_frame()
    {
        DownloadBanner("banner");
        Picture[] pictures = [CreatePicture(), CreatePicture(), CreatePicture()];

        foreach (var picture in pictures)
            CommonResourceLoad.LoadTextureBanner("banner", picture);

        for (int expectedCount = 1; expectedCount <= pictures.Length; expectedCount++)
        {
            Assert.Equal(expectedCount, pictures.Count(static picture => picture.Texture != null));
            host.RunFrames();
        }
    }

    [Fact]
    public void Queue_skips_destroyed_pictures()
    {
        DownloadBanner("banner");
        Picture first = CreatePicture(), second = CreatePicture(), destroyed = CreatePicture(), last = CreatePicture();
        foreach (var picture in new[] { first, second, destroyed, last })
            CommonResourceLoad.LoadTextureBanner("banner", picture);

        // The object is destroyed at the end of the next frame, just before its turn.
        destroyed.Self.End();
        host.RunFrames(3);

        Assert.Null(destroyed.Texture);
        Assert.NotNull(last.Texture);
    }

    [Fact]
    public void Missing_texture_in_the_queue_is_replaced_by_a_placeholder()
    {
        Texture placeholder = Texture.FromImage(CreatePng(width: 7));
        CommonResourceLoadObj.Instance.SetFailedTexture(placeholder);
        DownloadBanner("other");
        Picture picture = CreatePicture();

        CommonResourceLoad.LoadTextureBanner("missing", picture);

        Assert.Same(placeholder, picture.Texture);
    }

    [Fact]
    public void Row_hidden_while_its_banner_is_queued_loads_it_when_shown_again()
    {
        DownloadBanner("banner");
        SceneObject first = CreateRow(), hidden = CreateRow(), last = CreateRow();

        // This frame loads the first banner and queues the others.
        host.RunFrames();
        hidden.SetActive(false);
        host.RunFrames(5);
        Assert.True(HasBanner(first));
        Assert.False(HasBanner(hidden));
        Assert.True(HasBanner(last));

        hidden.SetActive(true);
        host.RunFrames(2);
        Assert.True(HasBanner(hidden));

        static SceneObject CreateRow()
        {
            var row = new SceneObject("row");
            row.Add<Picture>();
            row.Add<RowPicture>().Path = "banner";
            return row;
        }

        static bool HasBanner(SceneObject row) => row.Get<Picture>().Texture != null;
    }

    [Fact]
    public void Navigator_says_one_line_at_a_time()
    {
        DownloadNavigatorLines("VO_EX_007", "VO_EX_016");

        CommonVoice.PlayNavi(7);
        CommonVoice.PlayNavi(16);

        AssertNavigatorSays("VO_EX_016");
    }

    [Fact]
    public void Unknown_line_does_not_interrupt_the_navigator()
    {
        DownloadNavigatorLines("VO_EX_007");

        CommonVoice.PlayNavi(7);
        CommonVoice.PlayNavi(99);

        AssertNavigatorSays("VO_EX_007");
    }

    [Fact]
    public void Navigator_uses_the_voice_volume()
    {
        DownloadNavigatorLines("VO_EX_007");
        UserPrefs.Instance.User.VoiceVolume = 2;

        CommonVoice.PlayNavi(7);

        Assert.Equal(2f / UserData.MaxVolume, SceneObject.Find<CommonVoice>().Get<AudioSource>().Volume);
    }

    static byte[] CreatePng(int width)
    {
        using var image = new SkiaSharp.SKBitmap(width, height: 1);
        return image.Encode(SkiaSharp.SKEncodedImageFormat.Png, quality: 100).ToArray();
    }

    static Picture CreatePicture() => new SceneObject("picture").Add<Picture>();

    /// <summary>Starts downloads without the loader, which also needs the version file.</summary>
    static void StartDownloads(params string[] bundles)
    {
        foreach (string name in bundles) Downloads.StartDownload(name + ".assetBundle");
    }

    static bool IsRequested(string bundle) => Downloads.IsUrlRequested(bundle + ".assetBundle");

    static bool IsDownloaded(string bundle) => Downloads.GetTransfer(bundle + ".assetBundle") != null;

    static string? GetError(string bundle) => Downloads.GetError(bundle + ".assetBundle");

    /// <summary>Returns the text in a downloaded bundle, which is its name.</summary>
    static string ReadText(string bundle) => Downloads.GetTransfer(bundle + ".assetBundle")!.Bundle!.Load<TextAsset>(bundle).Text;

    static void AssertNavigatorSays(string clip)
    {
        var source = SceneObject.Find<CommonVoice>().Get<AudioSource>();
        Assert.Equal(clip, source.Clip.Name);
        Assert.True(source.IsPlaying);
    }

    /// <summary>Makes the server abort the connection when the game requests this bundle.</summary>
    void MakeUnavailable(string bundle) => content.Files[bundle + ".assetBundle"] = null;

    void WaitForDownloads() => host.RunUntil(static () => Downloads.ConfigLoaded && !Downloads.IsBusy);

    /// <summary>Makes the game download the version file and these bundles.</summary>
    void Download(params string[] bundles) => ContentServer.Download(host, bundles);

    /// <summary>Downloads bundles and the list of folders whose bundles the game searches first.</summary>
    void DownloadWithSearchOrder(string[] folders, params string[] bundles)
    {
        content.AddBundle("Config", ("AssetBundleSearchOrder.txt", $"folder\n{string.Join('\n', folders)}\n"));
        Download(["Config", .. bundles]);
        CommonResourceLoad.Init();
    }

    void DownloadVersionFile(string version)
    {
        content.AddBundle(ContentServer.VersionFile, (ContentServer.VersionFile + ".txt", $"{VersionHeader}\n{version}\n"));
        Download();
    }

    void DownloadBanner(string name)
    {
        content.AddBundle("Banner", (name + ".png", CreatePng(width: 2)));
        Download("Banner");
    }

    void DownloadNavigatorLines(params string[] names)
    {
        byte[] clip = Resources.Load<TextAsset>("Sound/Se/SE_OK").Bytes;
        content.AddBundle("Main_native", [.. names.Select(name => ($"{name}.ogg", (object)clip))]);
        DownloadWithSearchOrder(["Main"], "Main_native");
    }
}
