namespace Velmira.Tests.Startup;

public sealed class TransferTests : IDisposable
{
    readonly StartupGame game = new();

    static UserData User => StartupGame.User;

    public void Dispose() => game.Dispose();

    [Fact]
    public void Account_moves_to_another_device()
    {
        using (var player = TestClient.CreatePlayerAfterTutorial(game.Server))
            StartupGame.SaveAccount(player);
        game.Start();
        game.TapUntilScene("Home");
        string code = CreateTransferCode("ひみつ123", out string userCode);

        game.Restart(deviceName: "second");
        game.TapUntilScene("Title");
        game.Host.RunUntil(kx_uo.GetSound().IsBgmPlay);
        game.Tap("ButtonTexture2");
        game.WaitForScene("Inherit");
        // This preference belongs to the previous player of the device, so the transfer has to delete it.
        Prefs.Set("HomeDailySerif", "today");

        Assert.Contains("コード", EnterTransferCode("WRONGCODE", "ひみつ123"));
        Assert.Contains("パスワード", EnterTransferCode(code, "ちがうよ12"));
        Assert.Equal(code, game.Host.Text("InputID"));
        Assert.False(Logined.Instance.IsLogined);

        // Dismiss the first connection error and retry after the second.
        game.Proxy.Fault = new("account/inherit");
        game.Tap("InputDialog/Ok");
        game.Tap("Window/GeneralClose");
        game.Host.RunUntil(static () => !CommonDialog.Instance.IsOpen());
        game.Proxy.Fault = new("account/inherit", ReachesServer: true);
        game.Fill("InputPass", "ひみつ123");
        game.Tap("InputDialog/Ok");
        game.Host.RunUntil(() => CommonDialog.Instance.IsOpen());
        game.Proxy.Fault = null;
        game.AnswerDialog("Retry");
        Assert.Contains("引きつ", game.AnswerDialog("Ok"));

        game.WaitForScene("CoLogo");
        game.TapUntilScene("Title");
        Assert.Equal(userCode, game.Host.Text("UserID_Obj/UserID"));
        Assert.False(Prefs.Has("HomeDailySerif"));

        game.Restart(deviceName: "first");
        game.TapUntil(() => CommonDialog.Instance.IsOpen());
        Assert.Contains("べつの端末", game.AnswerDialog("Ok"));
        game.TapUntilScene("Title");
        game.TapUntilScene("UserPolicy");
    }

    [Fact]
    public void Open_game_restarts_after_its_account_was_transferred()
    {
        using (var player = TestClient.CreatePlayerAfterTutorial(game.Server))
            StartupGame.SaveAccount(player);
        game.Start();
        game.TapUntilScene("Home");
        game.Proxy.Fault = new("account/login", $$"""{"statusCode":{{vosk.SystemErrorCode.INHERITED_USER_ID}}}""");
        NullScene.MoveNextRootScene("CoLogo");
        game.TapUntil(() => CommonDialog.Instance.IsOpen());
        game.AnswerDialog("Ok");
        game.TapUntilScene("Title");
        Assert.False(game.Host.Get("UserID_Obj").Active);
        game.TapUntilScene("UserPolicy");
    }

    /// <summary>Creates a transfer code, starting on the home screen. First tries some invalid passwords.</summary>
    string CreateTransferCode(string password, out string userCode)
    {
        game.Tap("MenuRoot/Menu");
        game.WaitForScene("Menu");
        game.Tap("Menues/TakeOver");
        game.WaitForScene("TakeOver");
        foreach (var (invalidPassword, repeatedPassword, error) in new[]
        {
            ("abc", "abd", "ふたつ"), ("12345", "12345", "6文字"), ("1234567890123", "1234567890123", "12文字"),
        })
        {
            game.Fill("Pass1", invalidPassword);
            game.Fill("pass2", repeatedPassword);
            game.Tap("Register");
            Assert.Contains(error, game.AnswerDialog("Ok"));
        }
        // Full-width digits are treated like normal ones.
        game.Fill("Pass1", password.Replace("123", "１２３"));
        game.Fill("pass2", password);
        game.Tap("Register");
        game.AnswerDialog("Ok");
        game.Host.RunUntil(() => game.Host.Get("Ui/Frame").Active);
        game.Tap("Copy");
        Assert.Equal(User.inheritCode, Device.Clipboard);
        userCode = User.Profile.userCode;
        return User.inheritCode!;
    }

    string EnterTransferCode(string code, string password)
    {
        game.Fill("InputID", code);
        game.Fill("InputPass", password);
        game.Tap("InputDialog/Ok");
        return game.AnswerDialog("Ok");
    }
}
