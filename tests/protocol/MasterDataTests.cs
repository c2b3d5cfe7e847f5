using net;

namespace Velmira.Tests.Protocol;

public sealed class MasterDataTests : IDisposable
{
    const string Tables = """
        {"statusCode":0,"time":0,"masterCard":[{"id":"crd_1","name":"Luna"}],
        "masterMessage":[{"id":"msg_lb_0007","message":"first"},{"id":"msg_lb_0007","message":"second"},
        {"id":"msg_lb_12345","message":"big"},{"id":"msg_lb_-0007","message":"minus"},{"id":null}]}
        """;

    readonly TestDevice device = new();
    readonly TestWebServer server;
    string response = Tables;
    int requestCount;

    public MasterDataTests()
    {
        server = new TestWebServer(_ =>
        {
            requestCount++;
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

    [Fact]
    public void Messages_are_found_by_number()
    {
        Assert.Null(Master.Master);
        Assert.Equal("", Master.GetMessage(7));
        Load();
        Assert.Equal("first", Master.GetMessage(7));
        Assert.Equal("big", Master.GetMessage(12345));
        Assert.Equal("minus", Master.GetMessage(-7));
        Assert.Equal("", Master.GetMessage(8));
        Assert.Equal("", Master.GetMessage(null!));
        Assert.Equal("Luna", Master.GetCardName("crd_1"));
        Assert.Equal("", Master.GetCardName("crd_2"));
        Assert.Equal("", Master.GetItemPath("x"));
        Master.ClearRecv();
        Assert.False(Master.IsRecv);
        Assert.Equal("first", Master.GetMessage(7));
    }

    [Fact]
    public void Cached_tables_are_used_until_the_version_changes()
    {
        vosk.Web.SetMasterVersion(5);
        Load();
        Restart(5);
        Load();
        Assert.Equal((1, "first"), (requestCount, Master.GetMessage(7)));

        // The download of the new tables fails. The old tables must not be used again, even after another restart.
        Restart(6);
        Device.IsOnline = false;
        Master.RequestGetList(() => Assert.Fail("The master data is missing."));
        Assert.False(Master.IsRecv);
        Restart(6);
        Load();
        Assert.Equal(2, requestCount);
    }

    [Theory]
    [InlineData("""{"statusCode":0}""", false)]
    [InlineData(Tables, true)]
    public void Only_master_data_is_cached(string text, bool isCached)
    {
        response = text;
        Load();
        Assert.Equal(isCached, Files.Read("data/master.bin") != null);
    }

    [Fact]
    public void Other_responses_are_not_cached()
    {
        int otherResponses = 0;
        WebAPI.AccountBoot((_, _) => otherResponses++);
        bool isLoaded = false;
        Master.RequestGetList(() => isLoaded = true);
        WebAPI.AccountBoot((_, _) => otherResponses++);
        device.Host.RunUntil(() => isLoaded && otherResponses == 2);
        byte[] file = new kxpackage_CryptoHelper().Decrypt(Files.Read("data/master.bin")!);
        Assert.Equal(Tables, System.Text.Encoding.UTF8.GetString(file).TrimEnd('\0'));
    }

    [Fact]
    public void Only_the_last_callback_is_called()
    {
        var calledCallbacks = new List<int>();
        Master.RequestGetList(() => calledCallbacks.Add(1));
        Master.RequestGetList(() => calledCallbacks.Add(2));
        device.Host.RunUntil(() => Master.IsRecv);
        device.Host.RunFrames(5);
        Assert.Equal(2, requestCount);
        Assert.Equal([2], calledCallbacks);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Corrupted_cache_is_downloaded_again(bool hasValidHash)
    {
        Load();
        byte[] file = Files.Read("data/master.bin")!;
        file[40] ^= 1;
        Files.Write("data/master.bin", file);
        if (hasValidHash) Prefs.Set(WebMasterData.prefskey_masterJsonHash, WebMasterData.GetMD5Hash(file));
        Prefs.Save();
        device.Restart();
        Load();
        Assert.Equal((2, "first"), (requestCount, Master.GetMessage(7)));
    }

    [Fact]
    public void Locked_cache_is_downloaded_again()
    {
        Load();
        using var lockedFile = new FileStream(Path.Combine(Files.Folder, "data/master.bin"), FileMode.Open, FileAccess.Read, FileShare.None);
        device.Restart();
        Master.Preload();
        Load();
        Assert.Equal(2, requestCount);
    }

    void Load()
    {
        bool isLoaded = false;
        Master.RequestGetList(() => isLoaded = true);
        device.Host.RunUntil(() => isLoaded);
    }

    void Restart(int version)
    {
        device.Restart();
        Web.Initialize();
        vosk.Web.SetMasterVersion(version);
    }
}
