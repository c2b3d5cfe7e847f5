namespace Velmira.Tests.Startup;

public sealed class TransferTests : IDisposable
{
    readonly StartWorld world = new();

    static UserData User => StartWorld.User;

    public void Dispose() => world.Dispose();

    [Fact]
    public void An_account_moves_to_another_device_and_the_first_one_is_free_again()
    {
        using (var player = TestClient.AfterTutorial(world.Server))
            StartWorld.Know(player);
        world.Start();
        world.TouchTo("Home");
        string code = MakeCode("ひみつ123", out string userCode);

        world.Restart(on: "second");
        world.TouchTo("Title");
        world.Host.Until(kx_uo.GetSound().IsBgmPlay);
        world.Tap("ButtonTexture2");
        world.See("Inherit");
        Prefs.Set("HomeDailySerif", "today");
        Assert.Contains("コード", Enter("WRONGCODE", "ひみつ123"));
        Assert.Contains("パスワード", Enter(code, "ちがうよ12"));
        Assert.Equal((code, false), (world.Host.Text("InputID"), Logined.Instance.IsLogined));
        world.Wire.Fault = new("account/inherit");
        world.Tap("InputDialog/Ok");
        world.Tap("Window/GeneralClose");
        world.Host.Until(static () => !CommonDialog.Instance.IsOpen());
        world.Wire.Fault = new("account/inherit", Arrives: true);
        world.Fill("InputPass", "ひみつ123");
        world.Tap("InputDialog/Ok");
        world.Host.Until(() => CommonDialog.Instance.IsOpen());
        world.Wire.Fault = null;
        world.Answer("Retry");
        Assert.Contains("引きつ", world.Answer("Ok"));
        world.See("CoLogo");
        world.TouchTo("Title");
        Assert.Equal((userCode, false), (world.Host.Text("UserID_Obj/UserID"), Prefs.Has("HomeDailySerif")));

        world.Restart(on: "first");
        world.TouchUntil(() => CommonDialog.Instance.IsOpen());
        Assert.Contains("べつの端末", world.Answer("Ok"));
        world.TouchTo("Title");
        world.TouchTo("UserPolicy");
    }

    [Fact]
    public void A_game_that_was_open_while_its_account_moved_starts_anew()
    {
        using (var player = TestClient.AfterTutorial(world.Server))
            StartWorld.Know(player);
        world.Start();
        world.TouchTo("Home");
        world.Wire.Fault = new("account/login", """{"statusCode":101006}""");
        NullScene.MoveNextRootScene("CoLogo");
        world.TouchUntil(() => CommonDialog.Instance.IsOpen());
        world.Answer("Ok");
        world.TouchTo("Title");
        Assert.False(world.Host.Get("UserID_Obj").Active);
        world.TouchTo("UserPolicy");
    }

    /// <summary>From the home screen, with the mistakes that a player makes.</summary>
    string MakeCode(string password, out string userCode)
    {
        world.Tap("MenuRoot/Menu");
        world.See("Menu");
        world.Tap("Menues/TakeOver");
        world.See("TakeOver");
        foreach (var (first, second, complaint) in new[] { ("abc", "abd", "ふたつ"), ("12345", "12345", "6文字"), ("1234567890123", "1234567890123", "12文字") })
        {
            world.Fill("Pass1", first);
            world.Fill("pass2", second);
            world.Tap("Register");
            Assert.Contains(complaint, world.Answer("Ok"));
        }
        // The input method was still on.
        world.Fill("Pass1", password.Replace("123", "１２３"));
        world.Fill("pass2", password);
        world.Tap("Register");
        world.Answer("Ok");
        world.Host.Until(() => world.Host.Get("Ui/Frame").Active);
        world.Tap("Copy");
        Assert.Equal(User.inheritCode, Device.Clipboard);
        userCode = User.Profile.userCode;
        return User.inheritCode!;
    }

    string Enter(string code, string password)
    {
        world.Fill("InputID", code);
        world.Fill("InputPass", password);
        world.Tap("InputDialog/Ok");
        return world.Answer("Ok");
    }
}
