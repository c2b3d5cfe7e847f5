using static Velmira.Tests.Shell.ContentServer;

namespace Velmira.Tests.Shell;

public sealed class DeliveryTests : IDisposable
{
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
    public void Bundles_load_by_priority_and_after_their_parents()
    {
        content.AddBundles("low", "high 5", "also 5", "child 9 parent", "parent 0 top", "top 1");
        foreach (string name in (string[])["low", "high", "also", "child", "low"])
            Downloads.StartDownload(name + ".assetBundle");
        host.RunUntil(() => Downloads.ConfigLoaded && !Downloads.IsBusy);

        Assert.Equal(["BM", "high", "also", "top", "low", "parent", "child"], content.RequestedNames);
        Assert.Equal(6, Downloads.DownloadCnt);
        Assert.Equal("child", Downloads.GetTransfer("child.assetBundle")!.Bundle!.Load<TextAsset>("child").Text);
        Assert.Equal(1, Downloads.ProgressOfBundles(["child.assetBundle", "no.txt"]));
    }

    [Fact]
    public void Failed_bundle_is_tried_three_times_and_fails_its_children()
    {
        content.AddBundles("parent", "child 0 parent", "other");
        content.Files["parent.assetBundle"] = null;
        Downloads.StartDownload("child.assetBundle");
        Downloads.StartDownload("other.assetBundle");
        host.RunUntil(() => Downloads.ConfigLoaded && !Downloads.IsBusy);

        Assert.Equal(3, content.RequestedNames.Count(name => name == "parent"));
        Assert.NotNull(Downloads.GetError("parent.assetBundle"));
        Assert.Equal(Downloads.GetError("parent.assetBundle"), Downloads.GetError("child.assetBundle"));
        Assert.NotNull(Downloads.GetTransfer("other.assetBundle"));
        Downloads.StartDownload("unknown.assetBundle");
        Assert.False(Downloads.IsBusy);
    }

    /// <summary>
    /// Stops a download before the bundle list is loaded, during the transfer, and after it has finished.
    /// </summary>
    [Fact]
    public void Download_can_be_stopped_and_restarted()
    {
        const string File = "file.assetBundle";
        content.AddBundles("file", "other");
        Downloads.StartDownload(File);
        Assert.True(Downloads.IsUrlRequested(File));
        Downloads.StopDownload(File);
        host.RunUntil(() => Downloads.ConfigLoaded);
        Assert.False(Downloads.IsUrlRequested(File));

        host.HoldResponses = true;
        Downloads.StartDownload(File);
        Downloads.StartDownload("other.assetBundle");
        host.RunFrames(2);
        Downloads.StopDownload(File);
        host.HoldResponses = false;
        host.RunUntil(() => !Downloads.IsBusy);
        Assert.Null(Downloads.GetTransfer(File));
        Assert.True(Downloads.IsUrlRequested("other.assetBundle"));

        Downloads.StartDownload(File);
        host.RunUntil(() => !Downloads.IsBusy);
        Assert.NotNull(Downloads.GetTransfer(File));
        Downloads.DisposeTransfer(File);
        Assert.Null(Downloads.GetTransfer(File));
        Assert.False(Downloads.IsUrlRequested(File));
        Downloads.StartDownload(File);
        host.RunUntil(() => !Downloads.IsBusy);
        Assert.Equal("file", Downloads.GetTransfer(File)!.Bundle!.Load<TextAsset>("file").Text);
    }

    [Fact]
    public void Bundles_with_circular_parents_still_load()
    {
        content.AddBundles("hen 0 egg", "egg 0 hen");
        Downloads.StartDownload("hen.assetBundle");
        host.RunUntil(() => Downloads.ConfigLoaded && !Downloads.IsBusy);
        Assert.NotNull(Downloads.GetTransfer("hen.assetBundle"));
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
        // "c" is requested last but has the highest priority.
        content.AddBundles("AssetBundleVersion", "a", "b", "c 9");
        Download("a", "b", "c");
        Assert.Equal("BM AssetBundleVersion c a b", string.Join(' ', content.RequestedNames));
        Assert.All("abc", name => Assert.NotNull(Loader.Load<TextAsset>(name.ToString(), name.ToString())));
        Assert.Equal(100, Loader.GetDownloadRate());
        Assert.False(Loader.IsContainsErrors());
        Assert.Null(Loader.Load<TextAsset>("a", "../a"));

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
    public void Content_counts_as_new_until_fully_downloaded()
    {
        content.AddBundles("AssetBundleVersion");
        content.Files["AssetBundleVersion.assetBundle"] = Zip(("AssetBundleVersion.txt",
            "apri,year,month,day,hour,minute,second,comment\n3,2017,2,1,12,0,0,first\n"));
        Download();
        Assert.True(Loader.CheckVersion());
        Assert.True(Loader.CheckVersion());
        Loader.SaveAfterVersion();
        Assert.False(Loader.CheckVersion());
        Assert.Equal("DATE636215472000000000", Prefs.GetString("VersionInfo"));
        Prefs.Set("VersionAfterInfo", "DATE" + long.MaxValue);
        Assert.True(Loader.CheckVersion());
        Assert.True(Loader.ClearCache());
        Assert.False(Prefs.Has("VersionInfo"));
        Assert.False(Loader.IsReady());
    }

    [Theory]
    [InlineData("apri,year,month,day,hour,minute,second,comment", "3,2017,2,1,12,0,0,", "3,2017,02,01,12,00,00,")]
    [InlineData("year,month,day,hour,minute,second,comment", "2017,2,1,12,0,0,3,", "0,2017,02,01,12,00,00,")]
    [InlineData("apri,year,month,day,hour,minute,second,comment", "3,2017,13,1,12,0,0,", "??????")]
    [InlineData("date", "3,2017,2,1,12,0,0,", "??????")]
    [InlineData("apri,year,month,day,hour,minute,second,comment", "3,2017,2,1,12,0,0", "??????")]
    public void Old_and_new_version_files_can_be_read(string header, string data, string expected) =>
        Assert.Equal(expected, AssetBundleVersion.Create(header, data).GetDataLine());

    [Fact]
    public void Bundles_in_the_search_order_come_first()
    {
        Assert.Null(CommonResourceLoad.LoadTextureBanner("x"));
        // The width of an image shows which bundle it comes from.
        content.AddBundles("AssetBundleVersion", "Config", "A_png", "B_png", "A_crypto", "Banner", "Card");
        content.Files["Config.assetBundle"] = Zip(("AssetBundleSearchOrder.txt", "folder\nA\nB\n"));
        content.Files["A_png.assetBundle"] = Zip(("other.png", CreatePng(9)));
        content.Files["B_png.assetBundle"] = Zip(("both.png", CreatePng(3)));
        content.Files["Banner.assetBundle"] = Zip(("both.png", CreatePng(9)), ("own.png", CreatePng(2)));
        content.Files["A_crypto.assetBundle"] = Zip(("secret.bytes", new kxpackage_CryptoHelper().Encrypt(CreatePng(4))));
        Download("Config", "A_png", "B_png", "A_crypto", "Banner", "Card");
        CommonResourceLoad.Init();

        Assert.Equal(3, CommonResourceLoad.LoadTextureBanner("both")!.Width);
        Assert.Equal(2, CommonResourceLoad.LoadTextureBanner("own")!.Width);
        Assert.Equal(4, CommonResourceLoad.LoadTextureCard("secret")!.Width);
        Assert.Null(CommonResourceLoad.LoadTextureBanner(""));
        Assert.Null(CommonResourceLoad.LoadTextureCard("both"));
    }

    [Fact]
    public void Downloaded_song_replaces_built_in_music_with_the_same_id()
    {
        byte[] bundleFile = File.ReadAllBytes(Path.Combine(BuiltContent.Folder, "Bundles", "RhythmBgm1.assetBundle"));
        byte[] song = Bundle.Open(bundleFile)!.Load<TextAsset>("bgm_1").Bytes;
        content.AddBundles("AssetBundleVersion", "RhythmBgm4");
        content.Files["RhythmBgm4.assetBundle"] = Zip(("bgm_4.bytes", song));
        Download("RhythmBgm4");
        Assert.InRange(CommonResourceLoad.LoadBgmRhythm(4)!.Length, 70, 80);
        Assert.Same(Resources.Load<AudioClip>("Sound/Bgm/PAZ_NORMAL"), CommonResourceLoad.LoadBgmRhythm(5));
        Assert.Null(CommonResourceLoad.LoadBgmRhythm(11));
    }

    [Fact]
    public void Bars_created_before_the_download_get_their_background_later()
    {
        content.AddBundles("AssetBundleVersion", "HeaderFooter");
        Download();
        var headerBackground = Header.Instance.Self.Child(0).Get<Picture>();
        var footerBackground = Footer.Instance.Self.Child(0).Get<Picture>();
        content.Files["HeaderFooter.assetBundle"] = Zip(("MAN_header_panel2.png", CreatePng(5)), ("MAN_footer_panel2.png", CreatePng(6)));
        Download("HeaderFooter");
        Bars.Open();
        Assert.Equal(5, headerBackground.Texture?.Width);
        Assert.Equal(6, footerBackground.Texture?.Width);
    }

    [Fact]
    public void Queued_textures_load_one_per_frame()
    {
        content.AddBundles("AssetBundleVersion", "Banner");
        content.Files["Banner.assetBundle"] = Zip(("own.png", CreatePng(2)));
        Download("Banner");
        CommonResourceLoadObj.Instance.SetFailedTexture(Texture.FromImage(CreatePng(7)));
        Picture[] cells = [.. Enumerable.Range(0, 4).Select(_ => new SceneObject("cell").Add<Picture>())];

        CommonResourceLoad.LoadTextureBanner("own", cells[0]);
        CommonResourceLoad.LoadTextureBanner("own", cells[1]);
        CommonResourceLoad.LoadTextureBanner("none", cells[2]);
        CommonResourceLoad.LoadTextureBanner("own", cells[3]);
        Assert.Equal([2, 0, 0, 0], GetWidths());
        // The queue skips destroyed objects.
        cells[1].Self.End();
        host.RunFrames(2);
        Assert.Equal(7, GetWidths()[2]);
        host.RunFrames(2);
        Assert.Equal(2, GetWidths()[3]);

        int[] GetWidths() => [.. cells.Select(cell => cell.Texture == null ? 0 : cell.Texture.Width)];
    }

    [Fact]
    public void Hidden_row_does_not_load_its_banner()
    {
        content.AddBundles("AssetBundleVersion", "Banner");
        content.Files["Banner.assetBundle"] = Zip(("own.png", CreatePng(2)));
        Download("Banner");
        SceneObject[] rows = [.. Enumerable.Range(0, 3).Select(_ => new SceneObject("row"))];
        foreach (var row in rows)
        {
            row.Add<Picture>();
            row.Add<RowPicture>().Path = "own";
        }

        host.RunFrames();
        rows[2].SetActive(false);
        host.RunFrames(5);
        Assert.Equal([true, true, false], rows.Select(row => row.Get<Picture>().Texture != null));
        rows[2].SetActive(true);
        host.RunFrames(2);
        Assert.NotNull(rows[2].Get<Picture>().Texture);
    }

    [Fact]
    public void Navigator_plays_one_line_at_a_time()
    {
        byte[] clip = Resources.Load<TextAsset>("Sound/Se/SE_OK").Bytes;
        content.AddBundles("AssetBundleVersion", "Config", "Main_native");
        content.Files["Config.assetBundle"] = Zip(("AssetBundleSearchOrder.txt", "folder\nMain\n"));
        content.Files["Main_native.assetBundle"] = Zip(("VO_EX_007.ogg", clip), ("VO_EX_016.ogg", clip));
        Download("Config", "Main_native");
        CommonResourceLoad.Init();

        UserPrefs.Instance.User.VoiceVolume = 2;
        CommonVoice.PlayNavi(7);
        CommonVoice.PlayNavi(16);
        CommonVoice.PlayNavi(99);
        var source = SceneObject.Find<CommonVoice>().Get<AudioSource>();
        Assert.Equal("VO_EX_016", source.Clip.Name);
        Assert.Equal(0.4f, source.Volume);
        Assert.True(source.IsPlaying);
    }

    static byte[] CreatePng(int width)
    {
        using var picture = new SkiaSharp.SKBitmap(width, 1);
        return picture.Encode(SkiaSharp.SKEncodedImageFormat.Png, 100).ToArray();
    }

    void Download(params string[] bundles) => ContentServer.Download(host, bundles);
}
