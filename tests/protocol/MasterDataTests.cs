using net;

namespace Velmira.Tests.Protocol;

/// <summary>Tests the download of the master data, its cache file and the search for rows.</summary>
public sealed class MasterDataTests : IDisposable
{
    const string CacheFile = "data/master.bin";

    const string Tables = """
        {"statusCode":0,"time":0,"masterCard":[{"id":"crd_1","name":"Luna"}],
        "masterMessage":[{"id":"msg_lb_0007","message":"seven"},{"id":"msg_lb_0007","message":"duplicate"},
        {"id":"msg_lb_12345","message":"five digits"},{"id":"msg_lb_-0007","message":"negative"},{"id":null}]}
        """;

    readonly TestDevice device = new();
    readonly TestWebServer server;
    string response = Tables;
    int downloadCount;

    public MasterDataTests()
    {
        server = new TestWebServer(request =>
        {
            bool isMasterData = request.Url!.AbsolutePath.EndsWith("master/get_list", StringComparison.Ordinal);
            if (!isMasterData) return (200, "{}");

            downloadCount++;
            return (200, response);
        });
        Settings.Host = server.Address;
    }

    public void Dispose()
    {
        server.Dispose();
        device.Dispose();
    }

    static WebMasterData Master => WebMasterData.Instance;

    [Theory]
    [InlineData(7, "seven")]
    [InlineData(12345, "five digits")]
    [InlineData(-7, "negative")]
    [InlineData(8, "")]
    public void Messages_are_found_by_number(int number, string expectedText)
    {
        Load();

        Assert.Equal(expectedText, Master.GetMessage(number));
    }

    [Fact]
    public void Texts_are_found_by_id_and_empty_if_the_id_is_unknown()
    {
        Load();

        Assert.Equal("Luna", Master.GetCardName("crd_1"));
        Assert.Equal("", Master.GetCardName("crd_2"));
        Assert.Equal("", Master.GetItemPath("x"));
        Assert.Equal("", Master.GetMessage(null!));
    }

    [Fact]
    public void Messages_are_empty_until_the_tables_are_loaded()
    {
        Assert.Null(Master.Master);
        Assert.Equal("", Master.GetMessage(7));
    }

    [Fact]
    public void Old_tables_stay_available_until_the_next_request()
    {
        Load();

        Master.ClearRecv();

        Assert.False(Master.IsRecv);
        Assert.Equal("seven", Master.GetMessage(7));
    }

    [Fact]
    public void Cached_tables_are_used_while_the_version_is_the_same()
    {
        vosk.Web.SetMasterVersion(5);
        Load();

        Restart(masterVersion: 5);
        Load();

        Assert.Equal(1, downloadCount);
        Assert.Equal("seven", Master.GetMessage(7));
    }

    [Fact]
    public void Outdated_tables_are_not_used_even_if_the_download_fails()
    {
        vosk.Web.SetMasterVersion(5);
        Load();

        Restart(masterVersion: 6);
        Device.IsOnline = false;
        Master.RequestGetList(static () => Assert.Fail("The outdated tables should not be used."));
        Assert.False(Master.IsRecv);

        // The game already knows version 6 from the previous start, but the cache still contains version 5.
        Restart(masterVersion: 6);
        Load();
        Assert.Equal(2, downloadCount);
    }

    [Theory]
    [InlineData("""{"statusCode":0}""", false)]
    [InlineData(Tables, true)]
    public void Response_is_cached_only_if_it_contains_tables(string text, bool isCached)
    {
        response = text;

        Load();

        Assert.Equal(isCached, Files.Read(CacheFile) != null);
    }

    [Fact]
    public void Only_the_tables_are_cached_if_several_responses_arrive_together()
    {
        // All responses arrive in the same frame, in this order.
        device.Host.HoldResponses = true;
        SendAndWait(static () => WebAPI.AccountBoot(static (_, _) => { }));
        SendAndWait(static () => Master.RequestGetList(null));
        SendAndWait(static () => WebAPI.AccountBoot(static (_, _) => { }));
        device.Host.HoldResponses = false;
        device.Host.RunFrames();

        byte[] file = new kxpackage_CryptoHelper().Decrypt(Files.Read(CacheFile)!);
        Assert.Equal(Tables, System.Text.Encoding.UTF8.GetString(file).TrimEnd('\0'));
        // The last response isn't kept for the cache, either.
        Assert.Equal("", vosk.Web.GetReceivedJson());

        static void SendAndWait(Action send)
        {
            send();
            Assert.True(Transfer.WaitForAll(TimeSpan.FromMinutes(1)), "The server didn't respond.");
        }
    }

    [Fact]
    public void Second_request_replaces_the_callback_of_the_first()
    {
        var calledCallbacks = new List<string>();

        Master.RequestGetList(() => calledCallbacks.Add("first"));
        Master.RequestGetList(() => calledCallbacks.Add("last"));
        device.Host.RunUntil(static () => Master.IsRecv);
        device.Host.RunFrames(5);

        Assert.Equal(2, downloadCount);
        Assert.Equal(["last"], calledCallbacks);
    }

    /// <param name="hasValidHash">Whether the stored hash matches the corrupted file.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Corrupted_cache_is_downloaded_again(bool hasValidHash)
    {
        Load();
        byte[] file = Files.Read(CacheFile)!;
        file[file.Length / 2]++;
        Files.Write(CacheFile, file);
        if (hasValidHash) Prefs.Set(WebMasterData.prefskey_masterJsonHash, WebMasterData.GetMD5Hash(file));
        Prefs.Save();

        device.Restart();
        Load();

        Assert.Equal(2, downloadCount);
        Assert.Equal("seven", Master.GetMessage(7));
    }

    [Fact]
    public void Locked_cache_is_downloaded_again()
    {
        Load();
        using var lockedFile = new FileStream(Path.Combine(Files.Folder, CacheFile), FileMode.Open, FileAccess.Read, FileShare.None);

        device.Restart();
        // The game already reads the cache while it shows the logo.
        Master.Preload();
        Load();

        Assert.Equal(2, downloadCount);
    }

    void Load()
    {
        bool isLoaded = false;
        Master.RequestGetList(() => isLoaded = true);
        device.Host.RunUntil(() => isLoaded);
    }

    void Restart(int masterVersion)
    {
        device.Restart();
        Web.Initialize();
        vosk.Web.SetMasterVersion(masterVersion);
    }
}
