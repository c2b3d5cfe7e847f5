using net;

namespace Velmira.Tests.Protocol;

public sealed class MasterDataTests : IDisposable
{
    const string Tables = """
        {"statusCode":0,"time":0,"masterCard":[{"id":"crd_1","name":"Luna"}],
        "masterMessage":[{"id":"msg_lb_0007","message":"first"},{"id":"msg_lb_0007","message":"second"},
        {"id":"msg_lb_12345","message":"big"},{"id":"msg_lb_-0007","message":"minus"},{"id":null}]}
        """;

    readonly ProtocolWorld world = new();
    readonly TestWebServer server;
    string answer = Tables;
    int asked;

    public MasterDataTests()
    {
        server = new TestWebServer(_ => (200, asked++ < 0 ? "" : answer));
        Settings.Host = server.Address;
    }

    public void Dispose()
    {
        server.Dispose();
        world.Dispose();
    }

    static WebMasterData Master => WebMasterData.Instance;

    [Fact]
    public void Texts_are_found_by_number_the_first_row_counts_and_none_is_empty()
    {
        Assert.Null(Master.Master);
        Assert.Equal("", Master.GetMessage(7));
        Load();
        Assert.Equal(["first", "big", "minus", "", ""],
            [Master.GetMessage(7), Master.GetMessage(12345), Master.GetMessage(-7), Master.GetMessage(8), Master.GetMessage(null!)]);
        Assert.Equal(("Luna", "", ""), (Master.GetCardName("crd_1"), Master.GetCardName("crd_2"), Master.GetItemPath("x")));
        Master.ClearRecv();
        Assert.Equal((false, "first"), (Master.IsRecv, Master.GetMessage(7)));
    }

    [Fact]
    public void The_next_start_reads_the_file_until_the_version_changes()
    {
        vosk.Web.SetMasterVersion(5);
        Load();
        StartAgain(5);
        Load();
        Assert.Equal((1, "first"), (asked, Master.GetMessage(7)));

        // The new tables never arrive: the old ones must not come back, not even after another start.
        StartAgain(6);
        Device.Online = false;
        Master.RequestGetList(() => Assert.Fail("There are no tables."));
        Assert.False(Master.IsRecv);
        StartAgain(6);
        Load();
        Assert.Equal(2, asked);
    }

    [Theory]
    [InlineData("""{"statusCode":0}""", false)]
    [InlineData(Tables, true)]
    public void Only_a_list_of_tables_becomes_the_file(string text, bool kept)
    {
        answer = text;
        Load();
        Assert.Equal(kept, Files.Read("data/master.bin") != null);
    }

    [Fact]
    public void An_answer_in_between_does_not_become_the_file()
    {
        int other = 0;
        WebAPI.AccountBoot((_, _) => other++);
        bool there = false;
        Master.RequestGetList(() => there = true);
        WebAPI.AccountBoot((_, _) => other++);
        world.Host.Until(() => there && other == 2);
        byte[] file = new kxpackage_CryptoHelper().Decrypt(Files.Read("data/master.bin")!);
        Assert.Equal(Tables, System.Text.Encoding.UTF8.GetString(file).TrimEnd('\0'));
    }

    [Fact]
    public void Whoever_asked_last_is_called_once()
    {
        var called = new List<int>();
        Master.RequestGetList(() => called.Add(1));
        Master.RequestGetList(() => called.Add(2));
        world.Host.Until(() => Master.IsRecv);
        world.Host.Frames(5);
        Assert.Equal(2, asked);
        Assert.Equal([2], called);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_damaged_file_is_fetched_again(bool digestFits)
    {
        Load();
        byte[] file = Files.Read("data/master.bin")!;
        file[40] ^= 1;
        Files.Write("data/master.bin", file);
        if (digestFits) Prefs.Set(WebMasterData.prefskey_masterJsonHash, WebMasterData.GetMD5Hash(file));
        Prefs.Save();
        world.Restart();
        Load();
        Assert.Equal((2, "first"), (asked, Master.GetMessage(7)));
    }

    [Fact]
    public void A_file_that_another_program_holds_is_fetched_again()
    {
        Load();
        using var held = new FileStream(Path.Combine(Files.Folder, "data/master.bin"), FileMode.Open, FileAccess.Read, FileShare.None);
        world.Restart();
        Master.ReadAhead();
        Load();
        Assert.Equal(2, asked);
    }

    void Load()
    {
        bool there = false;
        Master.RequestGetList(() => there = true);
        world.Host.Until(() => there);
    }

    void StartAgain(int version)
    {
        world.Restart();
        Web.Initialize();
        vosk.Web.SetMasterVersion(version);
    }
}
