namespace Velmira.Tests.Startup;

/// <summary>A player whom the server knows opens the game.</summary>
public sealed class StartUpTests : IDisposable
{
    const string Config = "config_android.json";

    readonly StartWorld world = new();
    readonly string userCode;

    public StartUpTests()
    {
        using var player = TestClient.Keeper(world.Server);
        userCode = player.Profile().profile.userCode;
        StartWorld.Know(player);
    }

    public void Dispose() => world.Dispose();

    [Fact]
    public void The_second_start_asks_only_for_what_is_new()
    {
        world.Start();
        SeeTitle();
        world.Wire.Asked.Clear();

        world.Restart();
        SeeTitle();
        Assert.Equal(
            ["web/config/" + Config, "account/boot", "account/login", "user/profile", "BM.data"],
            world.Wire.Asked.Select(static path => path.StartsWith("bundles") ? path.Split('/')[^1] : path));
        world.TouchTo("Home");
        Assert.Equal("あかり", world.Host.Text("Header/Frame/Name"));
    }

    [Theory]
    [InlineData(Config, null, "サーバへの接続に失敗しました。", "Ok")]
    [InlineData(Config, "<html>", "サーバへの接続に失敗しました。", "Ok")]
    [InlineData(Config, """{"service":"rest","message":"おやすみ中"}""", "おやすみ中", "Ok")]
    [InlineData("account/boot", null, "通信エラーコード：【10000】", "Retry")]
    [InlineData("account/boot", "{", "通信エラーコード：【1000】", "GeneralClose")]
    [InlineData("account/boot", """{"statusCode":102002}""", "アプリバージョンを最新にしてください。", "Ok")]
    [InlineData("account/boot", """{"maintenance":1,"maintenanceMessage":"おそうじ中"}""", "おそうじ中", "Ok")]
    [InlineData("master/get_list", null, "通信に失敗しました。", "Retry")]
    [InlineData("account/login", null, "10000", "Retry")]
    [InlineData("account/login", """{"statusCode":101002}""", "101002", "GeneralClose")]
    [InlineData("user/profile", null, "もういちどためしてください。", "Retry")]
    [InlineData("user/profile", "{", "もういちどためしてください。", "GeneralClose")]
    public void What_fails_is_told_and_the_player_gets_in_later(string path, string? answer, string text, string button)
    {
        world.Wire.Trouble = new(path, answer);
        world.Start();
        world.TouchUntil(static () => CommonDialog.Instance.IsOpen());
        Assert.Contains(text, CommonDialog.Instance.Body.Text);
        world.Wire.Trouble = null;
        world.Tap((button == "GeneralClose" ? "Window/" : "Buttons/") + button);
        SeeTitle();
    }

    /// <summary>The title greets this player and no other.</summary>
    void SeeTitle()
    {
        world.TouchTo("Title");
        Assert.Equal((true, userCode), (Logined.Instance.IsLogined, world.Host.Text("UserID_Obj/UserID")));
    }
}
