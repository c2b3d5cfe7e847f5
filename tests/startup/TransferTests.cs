namespace Velmira.Tests.Startup;

/// <summary>
/// Transfers the account to a second device: the player creates a code in the menu of the first device and enters it on
/// the title screen of the second.
/// </summary>
public sealed class TransferTests : ExistingPlayerTests
{
    const string Password = "ひみつ123";

    static UserData User => StartupGame.User;

    [Fact]
    public void Account_moves_to_the_second_device_and_leaves_the_first()
    {
        string code = CreateTransferCode();
        string userCode = User.Profile.userCode;

        OpenTransferScreenOnSecondDevice();
        // These belong to the previous player of the device, so the transfer has to delete them.
        User.AgeRegisterDone = 1;
        Prefs.Set("HomeDailySerif", "today");
        Assert.Contains("引きつ", EnterTransferCode(code, Password));

        game.WaitForScene("CoLogo");
        game.TapUntilScene("Title");
        Assert.Equal(userCode, game.Host.Text("UserID_Obj/UserID"));
        Assert.Equal(0, User.AgeRegisterDone);
        Assert.False(Prefs.Has("HomeDailySerif"));

        game.Restart(deviceName: "first");
        game.TapUntil(() => CommonDialog.Instance.IsOpen());
        Assert.Contains("べつの端末", game.AnswerDialog("Ok"));
        AssertStartsAsNewPlayer();
    }

    [Fact]
    public void Wrong_code_or_password_is_rejected_and_can_be_corrected()
    {
        string code = CreateTransferCode();
        OpenTransferScreenOnSecondDevice();

        Assert.Contains("コード", EnterTransferCode("WRONGCODE", Password));
        Assert.Contains("パスワード", EnterTransferCode(code, "ちがうよ12"));

        Assert.Equal(code, game.Host.Text("InputID"));
        Assert.False(Logined.Instance.IsLogined);

        Assert.Contains("引きつ", EnterTransferCode(code, Password));
    }

    [Fact]
    public void Transfer_can_be_repeated_after_a_network_error()
    {
        string code = CreateTransferCode();
        string userCode = User.Profile.userCode;
        OpenTransferScreenOnSecondDevice();

        game.Proxy.Fault = new("account/inherit");
        FillInTransferCode(code, Password);
        game.Tap("InputDialog/Ok");
        game.Tap("Window/GeneralClose");
        game.Host.RunUntil(static () => !CommonDialog.Instance.IsOpen());

        // This time, the server transfers the account, but its response gets lost.
        game.Proxy.Fault = new("account/inherit", ReachesServer: true);
        game.Tap("InputDialog/Ok");
        game.Host.RunUntil(() => CommonDialog.Instance.IsOpen());
        game.Proxy.Fault = null;
        game.AnswerDialog("Retry");

        Assert.Contains("引きつ", game.AnswerDialog("Ok"));
        game.WaitForScene("CoLogo");
        game.TapUntilScene("Title");
        Assert.Equal(userCode, game.Host.Text("UserID_Obj/UserID"));
    }

    [Fact]
    public void Open_game_restarts_after_its_account_was_transferred()
    {
        game.Start();
        game.TapUntilScene("Home");
        game.Proxy.Fault = new("account/login", $$"""{"statusCode":{{vosk.SystemErrorCode.INHERITED_USER_ID}}}""");

        NullScene.MoveNextRootScene("CoLogo");
        game.TapUntil(() => CommonDialog.Instance.IsOpen());
        game.AnswerDialog("Ok");

        AssertStartsAsNewPlayer();
    }

    [Fact]
    public void Transfer_password_must_have_6_to_12_characters_and_be_repeated()
    {
        OpenTransferMenu();
        foreach (var (password, repeatedPassword, error) in new[]
        {
            ("abc", "abd", "ふたつ"), ("12345", "12345", "6文字"), ("1234567890123", "1234567890123", "12文字"),
        })
        {
            ChoosePassword(password, repeatedPassword);
            Assert.Contains(error, game.AnswerDialog("Ok"));
        }
    }

    void OpenTransferMenu()
    {
        game.Start();
        game.TapUntilScene("Home");
        game.Tap("MenuRoot/Menu");
        game.WaitForScene("Menu");
        game.Tap("Menues/TakeOver");
        game.WaitForScene("TakeOver");
    }

    void ChoosePassword(string password, string repeatedPassword)
    {
        game.Fill("Pass1", password);
        game.Fill("pass2", repeatedPassword);
        game.Tap("Register");
    }

    /// <summary>Starts the game on the first device and returns its transfer code.</summary>
    string CreateTransferCode()
    {
        OpenTransferMenu();
        // Full-width digits are treated like normal ones.
        ChoosePassword(Password.Replace("123", "１２３"), Password);
        game.AnswerDialog("Ok");
        game.Host.RunUntil(() => game.Host.Get("Ui/Frame").Active);

        game.Tap("Copy");
        Assert.Equal(User.inheritCode, Device.Clipboard);
        return User.inheritCode!;
    }

    void OpenTransferScreenOnSecondDevice()
    {
        game.Restart(deviceName: "second");
        game.TapUntilScene("Title");
        game.Host.RunUntil(kx_uo.GetSound().IsBgmPlay);
        game.Tap("ButtonTexture2");
        game.WaitForScene("Inherit");
    }

    void FillInTransferCode(string code, string password)
    {
        game.Fill("InputID", code);
        game.Fill("InputPass", password);
    }

    /// <summary>Returns the message that appears.</summary>
    string EnterTransferCode(string code, string password)
    {
        FillInTransferCode(code, password);
        game.Tap("InputDialog/Ok");
        return game.AnswerDialog("Ok");
    }

    /// <summary>Checks that the title shows no account and is followed by the terms for new players.</summary>
    void AssertStartsAsNewPlayer()
    {
        game.TapUntilScene("Title");
        Assert.False(game.Host.Get("UserID_Obj").Active);
        game.TapUntilScene("UserPolicy");
    }
}
