namespace Velmira.Tests.Startup;

/// <summary>
/// Transfers the account to a second device: the player creates a code in the menu of the first device and enters it on
/// the title screen of the second.
/// </summary>
public sealed class TransferTests : ExistingPlayerTests
{
    const string Password = "ひみつ123", FullWidthPassword = "ひみつ１２３";

    static UserData User => StartupGame.User;

    [Fact]
    public void Transferred_account_replaces_the_previous_player_of_the_second_device()
    {
        string code = CreateTransferCode();
        string userCode = User.Profile.userCode;
        OpenTransferScreenOnSecondDevice();
        // Data of the previous player
        User.AgeRegisterDone = 1;
        Prefs.Set("HomeDailySerif", "today");

        string message = EnterTransferCode(code, Password);

        Assert.Equal(GetMessage(MessageId.TransferredBody), message);
        Assert.Equal(0, User.AgeRegisterDone);
        Assert.False(Prefs.Has("HomeDailySerif"));
        AssertStartsWithAccount(userCode);
    }

    [Fact]
    public void First_device_loses_the_transferred_account()
    {
        string code = CreateTransferCode();
        OpenTransferScreenOnSecondDevice();
        EnterTransferCode(code, Password);

        game.Restart(deviceName: "first");
        game.TapUntilDialog();
        string message = game.AnswerDialog("Ok");

        Assert.Contains(GetMessage(MessageId.AccountTransferred), message);
        AssertStartsAsNewPlayer();
    }

    [Fact]
    public void Wrong_code_or_password_is_rejected_and_can_be_corrected()
    {
        string code = CreateTransferCode();
        OpenTransferScreenOnSecondDevice();

        string messageForWrongCode = EnterTransferCode("WRONGCODE", Password);
        Assert.Equal(GetMessage(MessageId.UnknownTransferCode), messageForWrongCode);

        string messageForWrongPassword = EnterTransferCode(code, "ちがうよ12");
        Assert.Equal(GetMessage(MessageId.WrongPassword), messageForWrongPassword);
        Assert.Equal(code, game.Host.Text("InputID"));
        Assert.False(Logined.Instance.IsLogined);

        string message = EnterTransferCode(code, Password);
        Assert.Equal(GetMessage(MessageId.TransferredBody), message);
    }

    [Fact]
    public void Transfer_can_be_repeated_after_a_network_error()
    {
        string code = CreateTransferCode();
        string userCode = User.Profile.userCode;
        OpenTransferScreenOnSecondDevice();

        // The player closes the error dialog and taps the OK button again.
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

        string message = game.AnswerDialog("Ok");
        Assert.Equal(GetMessage(MessageId.TransferredBody), message);
        AssertStartsWithAccount(userCode);
    }

    [Fact]
    public void Open_game_restarts_after_its_account_was_transferred()
    {
        game.Start();
        game.TapUntilScene("Home");
        game.Proxy.Fault = new("account/login", $$"""{"statusCode":{{vosk.SystemErrorCode.INHERITED_USER_ID}}}""");

        // The game logs in again, as it does after midnight.
        NullScene.MoveNextRootScene("CoLogo");
        game.TapUntilDialog();
        game.AnswerDialog("Ok");

        AssertStartsAsNewPlayer();
    }

    [Fact]
    public void Transfer_password_must_have_6_to_12_characters_and_be_repeated()
    {
        OpenTransferMenu();

        AssertRejected("abc", "abd", MessageId.PasswordsDiffer);
        AssertRejected("12345", "12345", MessageId.PasswordLength);
        AssertRejected("1234567890123", "1234567890123", MessageId.PasswordLength);

        void AssertRejected(string password, string repeatedPassword, int expectedMessage)
        {
            ChoosePassword(password, repeatedPassword);
            string message = game.AnswerDialog("Ok");
            Assert.Equal(GetMessage(expectedMessage), message);
        }
    }

    [Fact]
    public void Transfer_code_can_be_copied()
    {
        string code = CreateTransferCode();

        game.Tap("Copy");

        Assert.Equal(code, Device.Clipboard);
    }

    static string GetMessage(int id) => WebMasterData.Instance.GetMessage(id);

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
        ChoosePassword(FullWidthPassword, Password);
        game.AnswerDialog("Ok");
        game.Host.RunUntil(() => game.Host.Get("Ui/Frame").Active);
        return User.inheritCode!;
    }

    void OpenTransferScreenOnSecondDevice()
    {
        game.Restart(deviceName: "second");
        game.TapUntilScene("Title");
        // The title ignores taps until its music starts.
        game.Host.RunUntil(kx_uo.GetSound().IsBgmPlay);
        game.Tap("ButtonTexture2");
        game.WaitForScene("Inherit");
    }

    void FillInTransferCode(string code, string password)
    {
        game.Fill("InputID", code);
        game.Fill("InputPass", password);
    }

    /// <summary>Enters the code and the password, and closes the message that appears. Returns the message.</summary>
    string EnterTransferCode(string code, string password)
    {
        FillInTransferCode(code, password);
        game.Tap("InputDialog/Ok");
        return game.AnswerDialog("Ok");
    }

    /// <summary>Checks that the game restarts and shows this account on the title screen.</summary>
    void AssertStartsWithAccount(string userCode)
    {
        game.WaitForScene("CoLogo");
        game.TapUntilScene("Title");
        Assert.Equal(userCode, game.Host.Text("UserID_Obj/UserID"));
    }

    /// <summary>Checks that the title shows no account and is followed by the terms for new players.</summary>
    void AssertStartsAsNewPlayer()
    {
        game.TapUntilScene("Title");
        Assert.False(game.Host.Get("UserID_Obj").Active);
        game.TapUntilScene("UserPolicy");
    }
}
