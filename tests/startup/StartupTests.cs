/*
 * Drives the game from its first scene towards the title with simulated taps, while the proxy
 * drops or alters responses, or while the preferences, clocks or network state change. A test that
 * needs a fault sets it on the proxy before the start, and clears it before an attempt that should
 * succeed. Many tests end in WaitForTitle, which compares the title screen with the user code that
 * the constructor read from the server. The tests for damaged preferences share
 * RestartAndExpectAccount, which starts the game twice with an embedded server.
 */
using net;

namespace Velmira.Tests.Startup;

/// <summary>Tests starting the game with an existing account.</summary>
public sealed class StartupTests : ExistingPlayerTests
{
    /// <summary>
    /// Serves both as the path of a fault and as the end of the first path that a start requests.
    /// </summary>
    const string ConfigFile = "config_android.json";

    // Responses from the server
    const string? NoResponse = null;
    /// <summary>
    /// An object that is never closed, so parsing fails although a response arrived. That separates
    /// error 1000 from the 10000 of NoResponse.
    /// </summary>
    const string InvalidJson = "{";
    const string Maintenance = """{"maintenance":1,"maintenanceMessage":"おそうじ中"}""";
    const string AppIsTooOld = """{"statusCode":102002}""";
    const string LoginFailed = """{"statusCode":101002}""";

    // Buttons in the error dialog
    const string Ok = "Buttons/Ok", Retry = "Buttons/Retry", Close = "Window/GeneralClose", ClearCache = "Buttons/CacheClear";

    readonly string userCode;

    public StartupTests() => userCode = player.GetProfile().profile.userCode;

    [Fact]
    public void Second_start_is_quick_and_requests_only_updates()
    {
        game.Start();
        WaitForTitle();
        // Drops the paths of the first start, so that the comparison below sees only those of the
        // second.
        game.Proxy.RequestedPaths.Clear();

        game.Restart();
        WaitForTitle();

        const int MaxSeconds = 4;
        Assert.True(Clock.Real < MaxSeconds, $"The title appeared after {Clock.Real} seconds.");
        // Compares order and number as well, so an additional request, such as master/get_list or
        // another bundle, fails the test.
        Assert.Equal(
            ["web/config/" + ConfigFile, "account/boot", "account/login", "user/profile", "BM.data"],
            game.Proxy.RequestedPaths.Select(RemoveBundleFolder));

        // Keeps only the file name of a bundle, so "bundles/x/BM.data" becomes "BM.data". Other
        // paths stay whole, because their folders are part of the expectation.
        static string RemoveBundleFolder(string path) => path.StartsWith("bundles") ? path.Split('/')[^1] : path;
    }

    [Fact]
    public void Home_screen_shows_the_name_of_the_existing_player()
    {
        game.Start();
        game.TapUntilScene("Home");

        Assert.Equal(PlayerName, game.Host.Text("Header/Frame/Name"));
    }

    /// <summary>
    /// The error codes in the messages are 10000 for a lost connection, 1000 for an invalid response, or the server's
    /// status code.
    /// </summary>
    [Theory]
    [InlineData(ConfigFile, NoResponse, "サーバへの接続に失敗しました。", Ok)]
    [InlineData(ConfigFile, "<html>", "サーバへの接続に失敗しました。", Ok)]
    [InlineData(ConfigFile, """{"service":"rest","message":"おやすみ中"}""", "おやすみ中", Ok)]
    [InlineData("account/boot", NoResponse, "通信エラーコード：【10000】", Retry)]
    [InlineData("account/boot", InvalidJson, "通信エラーコード：【1000】", Close)]
    [InlineData("account/boot", AppIsTooOld, "アプリバージョンを最新にしてください。", Ok)]
    [InlineData("account/boot", Maintenance, "おそうじ中", Ok)]
    [InlineData("master/get_list", NoResponse, "通信に失敗しました。", Retry)]
    [InlineData("account/login", NoResponse, "10000", Retry)]
    [InlineData("account/login", LoginFailed, "101002", Close)]
    [InlineData("user/profile", NoResponse, "もういちどためしてください。", Retry)]
    [InlineData("user/profile", InvalidJson, "もういちどためしてください。", Close)]
    [InlineData("BM.data", NoResponse, "データを読みこめませんでした。", Retry)]
    [InlineData("/Card.assetBundle", NoResponse, "データを読みこめませんでした。", ClearCache)]
    public void Game_starts_after_an_error_if_the_next_attempt_succeeds(string path, string? response, string message, string button)
    {
        game.Proxy.Fault = new(path, response);
        game.Start();
        game.TapUntilDialog();
        Assert.Contains(message, CommonDialog.Instance.Body.Text);

        // Must come before the tap, because the button starts the next attempt, which would
        // otherwise fail in the same way.
        game.Proxy.Fault = null;
        // Uses Tap instead of AnswerDialog, which puts "Buttons/" before the name and so can't
        // reach Window/GeneralClose.
        game.Tap(button);
        WaitForTitle();
    }

    /// <summary>Players who tap to skip the logos should still read the message.</summary>
    [Fact]
    public void Message_before_the_title_closes_only_with_its_button()
    {
        game.Proxy.Fault = new(ConfigFile, NoResponse);
        game.Start();
        game.TapUntilDialog();

        // The taps have the same spacing and position as those of TapUntil, which stops as soon as
        // its condition holds and so can't tap on while the dialog is open.
        const int TapCount = 5;
        for (int i = 0; i < TapCount; i++)
        {
            game.Host.RunFrames(15);
            game.Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));
        }

        // NONE means that no button has been pushed, so none of the taps has answered the dialog.
        Assert.Equal(CommonDialog.ButtonId.NONE, CommonDialog.Instance.GetPushButton());
    }

    [Fact]
    public void Missing_network_is_reported()
    {
        game.Start();
        // Start returns at the first logo, before the game connects, so the connection is already
        // gone when the game needs it.
        Device.IsOnline = false;
        game.TapUntilDialog();
        string message = game.AnswerDialog("Ok");

        const string NoNetwork = "ネットワークに接続できません。";
        Assert.StartsWith(NoNetwork, message);

        // The network returns only after the dialog was answered, so the message can't disappear
        // by itself.
        Device.IsOnline = true;
        WaitForTitle();
    }

    [Fact]
    public void Boot_scene_shows_the_startup_error()
    {
        SceneBoot.StartupError = "もう開いています。";

        // Loads the scene directly, because StartupGame.Start would wait for CoLogo, while this
        // test expects the game to stay in Boot.
        Scenes.Load("Boot");
        game.Host.RunUntil(static () => StartupGame.CanTap("Unpermit/Dialog/Ok"));

        Assert.Equal("Boot", Scenes.Active);
        Assert.Equal(SceneBoot.StartupError, game.Host.Text("Dialog/text"));
    }

    [Theory]
    [InlineData("missing")]
    [InlineData("invalid JSON")]
    [LinuxData("bad sector")]
    public void Account_is_restored_if_the_preferences_are_unreadable(string problem) => RestartAndExpectAccount(file =>
    {
        // Runs after the device has restarted and before the game starts, so the game meets the
        // damage when it loads its preferences.
        if (problem == "missing")
            File.Delete(file);
        else if (problem == "invalid JSON")
            File.WriteAllText(file, "{dam");
        else
            BadSector.Simulate(file);
    });

    /// <summary>Each index corrupts a different part of the decrypted save.</summary>
    [Theory]
    [InlineData("KEY_DATE", 7)]
    [InlineData("KEY_ENC", 7)]
    [InlineData("KEY_ENC_IV", 7)]
    [InlineData("KEY_ENC_IV", 40)]
    [InlineData("KEY_SAVE", 7)]
    [InlineData("KEY_SAVE", 60)]
    [InlineData("KEY_SAVE", 100)]
    public void Account_is_restored_if_a_character_in_the_preferences_changes(string key, int index) =>
        RestartAndExpectAccount(file => ReplaceCharacter(file, key, index));

    [Fact]
    public void Account_is_restored_if_the_preferences_come_from_another_computer()
    {
        // The server on this computer has no account with this ID.
        StartupGame.User.UUId = Guid.NewGuid().ToString();
        UserPrefs.Instance.Save();

        RestartAndExpectAccount();
    }

    /// <summary>Restarts the game and checks that it gets the account back from the embedded server.</summary>
    void RestartAndExpectAccount(Action<string>? changePreferences = null)
    {
        // Has to be set before the restart, because Start reads it to decide whether the game gets
        // a function that finds the last player.
        game.HasEmbeddedServer = true;
        game.Restart(changePreferences: changePreferences);
        // The game has now written new preferences. Restart before the login to check that it still finds the account.
        game.Restart();
        WaitForTitle();
    }

    /// <summary>Changes one character of a preference's value.</summary>
    static void ReplaceCharacter(string file, string key, int index)
    {
        string text = File.ReadAllText(file);
        // The quotes around the key keep KEY_ENC from matching KEY_ENC_IV. The key must be in the
        // file, with no space after the colon.
        string valueStart = $"\"{key}\":\"";
        // The index counts from 0 within the value. For KEY_DATE, the searched text has 12
        // characters, so index 7 is 19 characters after the start of the match.
        int position = text.IndexOf(valueStart) + valueStart.Length + index;
        // Picks B if the character is already A, so the text really changes while its length stays
        // the same.
        char otherCharacter = text[position] == 'A' ? 'B' : 'A';
        File.WriteAllText(file, text[..position] + otherCharacter + text[(position + 1)..]);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Player_whose_account_is_missing_can_start_over(bool hasEmbeddedServer)
    {
        const string AccountNotFound = "アカウントが、\nサーバーに見つかりません。";
        // Runs with and without the embedded server, because its way of restoring the last player
        // must not hide the message when the server has no data.
        game.HasEmbeddedServer = hasEmbeddedServer;
        game.Server.RestartWithoutData();

        game.Start();
        game.TapUntilDialog();
        string message = game.AnswerDialog("Yes");
        Assert.Contains(AccountNotFound, message);

        // WaitForTitle can't be used here, because it expects a login with the old user code.
        game.TapUntilScene("Title");
        Assert.False(Logined.Instance.IsLogined);
        Assert.Equal(0, StartupGame.User.AccountId);
    }

    [Fact]
    public void New_account_does_not_see_the_ranking_and_votes_of_the_old_one()
    {
        game.Start();
        WaitForTitle();
        var gameEvent = WebMasterData.Instance.Master.masterEvent.Find(static gameEvent => gameEvent.active_flag == EventKind.ScoreAttack)!;
        var data = new SceneObject("Data").Add<StoryScenarioData>();
        data.FetchRanking(gameEvent);
        game.Host.RunUntil(() => data.IsRankingReady);
        // Makes sure that there is a ranking to lose. Otherwise the check after clearing would
        // pass even if nothing had been cleared.
        Assert.True(HasRanking());
        VoteData.EntryList = [new()];

        // The game calls this when the player starts over or transfers another account.
        AccountCache.Clear();

        Assert.False(HasRanking());
        Assert.Empty(VoteData.EntryList);

        // Asks the class and not the data object, so it sees what is shared between scenes. A
        // GetTime of 0 counts as no ranking.
        bool HasRanking() => StoryScenarioData.GetRanking(gameEvent).GetTime != 0;
    }

    [Fact]
    public void Game_restarts_after_midnight()
    {
        game.Start();
        game.TapUntilScene("Home");

        // The server's clock starts at noon.
        game.Server.Clock.Now += TimeSpan.FromHours(13);
        // Noon plus 13 hours is 01:00 on the next day. Only the server's clock has moved, so the
        // game learns of the new day from this request.
        UserPrefs.Instance.WebAPIUserHome();
        string message = game.AnswerDialog("Ok");
        Assert.Contains(WebMasterData.Instance.GetMessage(MessageId.DayChanged), message);

        game.WaitForScene("CoLogo");
        WaitForTitle();

        // On the new day, requests succeed again.
        UserPrefs.Instance.WebAPIUserHome();
        game.Host.RunUntil(() => UserPrefs.Instance.UserHomeCallbackOk);
    }

    /// <summary>The player stays on the title screen, or returns to it from the home screen.</summary>
    [Theory]
    [InlineData("Title")]
    [InlineData("Home")]
    public void Title_screen_logs_in_again_after_midnight(string sceneAtMidnight)
    {
        game.Start();
        game.TapUntilScene(sceneAtMidnight);

        // The server's clock starts at noon.
        var untilNextDay = TimeSpan.FromHours(13);
        game.Server.Clock.Now += untilNextDay;
        // Unlike in the test above, the device's clock moves too, and the title has to react to a
        // tap without a message.
        game.Host.UtcNow += untilNextDay;
        if (sceneAtMidnight != "Title")
            NullScene.MoveNextRootScene("Title");
        // TapUntil gives up silently after 100 taps. If the title doesn't lead back to the logos,
        // the wait for the scene that follows fails the test.
        game.TapUntilScene("CoLogo");
        WaitForTitle();

        UserPrefs.Instance.WebAPIUserHome();
        game.Host.RunUntil(() => UserPrefs.Instance.UserHomeCallbackOk);
    }

    [Fact]
    public void Account_notice_is_shown_before_the_title()
    {
        // In state 2, the account works normally, but the player gets a notice.
        game.Proxy.Fault = new("account/login", ModifyResponse: static response => response.Replace("\"stateId\":1", "\"stateId\":2"));
        game.Start();
        game.TapUntilDialog();
        string message = game.AnswerDialog("Ok");

        Assert.Equal(WebMasterData.Instance.GetMessage(MessageId.AccountNotice), message);
        WaitForTitle();
    }

    [Fact]
    public void Closing_the_maintenance_message_tries_to_log_in()
    {
        game.Proxy.Fault = new("account/boot", Maintenance);
        game.Start();
        game.TapUntilDialog();

        // The fault is still set, so account/boot keeps answering with maintenance. A profile
        // request therefore shows that the game went on regardless.
        game.AnswerDialog("Ok");

        // The game requests the profile after the login.
        game.Host.RunUntil(() => game.Proxy.RequestedPaths.Contains("user/profile"));
    }

    [Fact]
    public void Banned_player_can_only_contact_support()
    {
        // With two dollar signs, only double braces insert a value, and the single ones belong to
        // the JSON.
        game.Proxy.Fault = new("account/login", $$"""{"statusCode":{{vosk.SystemErrorCode.BAN_USER}}}""");
        game.Start();
        game.TapUntilDialog();

        Assert.Equal(WebMasterData.Instance.GetMessage(MessageId.AccountBannedTitle), CommonDialog.Instance.Title.Text);
        // Neither the close button nor an ordinary button may offer a way past the ban, which
        // leaves the inquiry button.
        Assert.False(StartupGame.CanTap(Close));
        Assert.DoesNotContain(CommonDialog.Instance.Buttons, static button => button.Active);

        game.Tap("InquiryButton");
        Assert.Contains(game.Host.LogLines, static line => line.Contains("/support/inquiry.html?app_version="));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Tapping_shortens_the_second_logo_and_the_warning(bool isTapping)
    {
        // In seconds, including the fades
        const float ShowTime = 3, MaxTapWaitTime = 5, FadeTime = 0.5f;
        game.Start();
        var logo = SceneObject.Find<CoLogoMain>();
        // Start returns while the first logo is showing, early enough for these times to apply to
        // the screens that follow.
        logo.FadeTime = FadeTime;
        logo.LogoWaiteTime = logo.CautionWaiteTime = ShowTime;
        logo.LogoSkipableTime = logo.CautionSkipableTime = MaxTapWaitTime;

        // After the logos and the warning, the game connects to the server.
        while (game.Proxy.RequestedPaths.Count == 0)
        {
            if (isTapping)
                game.Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));
            game.Host.RunFrames();
        }

        // The first logo ignores taps. The second logo and the warning wait for a tap, after which they only fade out.
        float tappableScreenTime = ShowTime + (isTapping ? FadeTime : MaxTapWaitTime);
        // With taps, this is 3 + 2 * (3 + 0.5) = 10 seconds, and without them 3 + 2 * (3 + 5) =
        // 19. The upper limit leaves half a second for the steps in between.
        float expectedSeconds = ShowTime + 2 * tappableScreenTime;
        Assert.InRange(Clock.Real, expectedSeconds, expectedSeconds + 0.5f);
    }

    [Fact]
    public void Warning_stays_while_a_dialog_is_open()
    {
        // In frames. At 60 per second, this is 15 seconds.
        const int LongerThanTheWarning = 900;
        game.Start();
        // Waits until the warning is fully visible, so that the dialog opens during the warning
        // and not during a logo.
        game.Host.RunUntil(() => game.Host.Get("Caution").Get<Picture>().Alpha == 1);

        game.Tap("CacheClear");
        game.Host.RunFrames(LongerThanTheWarning);
        Assert.Equal("CoLogo", Scenes.Active);
        // Requests start after the warning, so an empty list confirms that the game is still
        // waiting.
        Assert.Empty(game.Proxy.RequestedPaths);

        game.Tap("Dialog/Yes");
        game.Tap("Dialog2/Ok");
        game.WaitForScene("CoLogo");
        WaitForTitle();
    }

    /// <summary>Waits for the title and checks that the right player is logged in.</summary>
    void WaitForTitle()
    {
        game.TapUntilScene("Title");
        Assert.True(Logined.Instance.IsLogined);
        // A login alone would also succeed with a new account, so the code has to match that of
        // the existing player.
        Assert.Equal(userCode, game.Host.Text("UserID_Obj/UserID"));
    }
}
