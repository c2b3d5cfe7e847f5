using net;

namespace Velmira.Tests.Startup;

/// <summary>Tests starting the game with an existing account.</summary>
public sealed class StartupTests : IDisposable
{
    const string ConfigFile = "config_android.json";

    readonly StartupGame game = new();
    readonly string userCode;

    public StartupTests()
    {
        using var player = TestClient.CreatePlayerAfterTutorial(game.Server);
        userCode = player.GetProfile().profile.userCode;
        StartupGame.SaveAccount(player);
    }

    public void Dispose() => game.Dispose();

    [Fact]
    public void Second_start_is_quick_and_requests_only_updates()
    {
        game.Start();
        WaitForTitle();
        game.Proxy.RequestedPaths.Clear();

        game.Restart();
        WaitForTitle();
        Assert.InRange(Clock.Real, 0, 4);
        Assert.Equal(
            ["web/config/" + ConfigFile, "account/boot", "account/login", "user/profile", "BM.data"],
            game.Proxy.RequestedPaths.Select(RemoveBundleFolder));
        game.TapUntilScene("Home");
        Assert.Equal("あかり", game.Host.Text("Header/Frame/Name"));

        static string RemoveBundleFolder(string path) => path.StartsWith("bundles") ? path.Split('/')[^1] : path;
    }

    [Theory]
    [InlineData(ConfigFile, null, "サーバへの接続に失敗しました。", "Buttons/Ok")]
    [InlineData(ConfigFile, "<html>", "サーバへの接続に失敗しました。", "Buttons/Ok")]
    [InlineData(ConfigFile, """{"service":"rest","message":"おやすみ中"}""", "おやすみ中", "Buttons/Ok")]
    [InlineData("account/boot", null, "通信エラーコード：【10000】", "Buttons/Retry")]
    [InlineData("account/boot", "{", "通信エラーコード：【1000】", "Window/GeneralClose")]
    [InlineData("account/boot", """{"statusCode":102002}""", "アプリバージョンを最新にしてください。", "Buttons/Ok")]
    [InlineData("account/boot", """{"maintenance":1,"maintenanceMessage":"おそうじ中"}""", "おそうじ中", "Buttons/Ok")]
    [InlineData("master/get_list", null, "通信に失敗しました。", "Buttons/Retry")]
    [InlineData("account/login", null, "10000", "Buttons/Retry")]
    [InlineData("account/login", """{"statusCode":101002}""", "101002", "Window/GeneralClose")]
    [InlineData("user/profile", null, "もういちどためしてください。", "Buttons/Retry")]
    [InlineData("user/profile", "{", "もういちどためしてください。", "Window/GeneralClose")]
    [InlineData("BM.data", null, "データを読みこめませんでした。", "Buttons/Retry")]
    [InlineData("/Card.assetBundle", null, "データを読みこめませんでした。", "Buttons/CacheClear")]
    public void Every_error_is_shown_and_can_be_retried(string path, string? response, string text, string button)
    {
        game.Proxy.Fault = new(path, response);
        game.Start();
        game.TapUntil(static () => CommonDialog.Instance.IsOpen());
        Assert.Contains(text, CommonDialog.Instance.Body.Text);
        game.Proxy.Fault = null;
        game.Tap(button);
        WaitForTitle();
    }

    [Fact]
    public void Missing_network_is_reported()
    {
        game.Start();
        Device.IsOnline = false;
        game.TapUntil(static () => CommonDialog.Instance.IsOpen());
        Assert.StartsWith("ネットワークに接続できません。", game.AnswerDialog("Ok"));
        Device.IsOnline = true;
        WaitForTitle();
    }

    [Fact]
    public void Boot_scene_shows_the_startup_error()
    {
        SceneBoot.StartupError = "もう開いています。";
        Scenes.Load("Boot");
        game.Host.RunUntil(static () => StartupGame.CanTap("Unpermit/Dialog/Ok"));
        Assert.Equal("Boot", Scenes.Active);
        Assert.Equal(SceneBoot.StartupError, game.Host.Text("Dialog/text"));
    }

    /// <summary>
    /// If the preferences file is missing, corrupted or from another computer, the game restores the account from its
    /// own server.
    /// </summary>
    /// <param name="problem">The kind of damage, or the key of a preference in which one character is changed.</param>
    /// <param name="index">Index of the changed character.</param>
    [Theory]
    [InlineData("missing file", 0)]
    [InlineData("invalid JSON", 0)]
    [LinuxData("bad sector", 0)]
    [InlineData("another account", 0)]
    [InlineData("KEY_DATE", 7)]
    [InlineData("KEY_ENC", 7)]
    [InlineData("KEY_ENC_IV", 7)]
    [InlineData("KEY_ENC_IV", 40)]
    [InlineData("KEY_SAVE", 7)]
    [InlineData("KEY_SAVE", 60)]
    [InlineData("KEY_SAVE", 100)]
    public void Player_survives_corrupted_preferences(string problem, int index)
    {
        game.HasEmbeddedServer = true;
        if (problem == "another account")
        {
            StartupGame.User.UUId = Guid.NewGuid().ToString();
            UserPrefs.Instance.Save();
        }

        game.Restart(changePreferences: CorruptFile);
        // The game has now written new preferences. Restart before the login to check that it still finds the account.
        game.Restart();
        WaitForTitle();

        void CorruptFile(string file)
        {
            switch (problem)
            {
                case "missing file":
                    File.Delete(file);
                    break;
                case "invalid JSON":
                    File.WriteAllText(file, "{dam");
                    break;
                case "bad sector":
                    BadSector.Simulate(file);
                    break;
                case "another account":
                    break;
                default:
                    ReplaceLetter(file, key: problem, index);
                    break;
            }
        }
    }

    /// <summary>Changes one character of a preference's value.</summary>
    static void ReplaceLetter(string file, string key, int index)
    {
        string text = File.ReadAllText(file);
        string valueStart = $"\"{key}\":\"";
        int position = text.IndexOf(valueStart) + valueStart.Length + index;
        char otherCharacter = text[position] == 'A' ? 'B' : 'A';
        File.WriteAllText(file, text[..position] + otherCharacter + text[(position + 1)..]);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Player_whose_account_is_missing_can_start_over(bool hasOwnServer)
    {
        if (hasOwnServer)
        {
            game.HasEmbeddedServer = true;
            game.Server.RestartWithoutData();
        }

        StartupGame.User.UUId = Guid.NewGuid().ToString();
        StartupGame.User.AccountId = 4711;
        UserPrefs.Instance.Save();
        game.Start();
        game.TapUntil(static () => CommonDialog.Instance.IsOpen());
        Assert.Contains("見つかりません", game.AnswerDialog("Yes"));
        game.TapUntilScene("Title");
        Assert.False(Logined.Instance.IsLogined);
        Assert.Equal(0, StartupGame.User.AccountId);
    }

    [Fact]
    public void New_account_does_not_see_old_rankings()
    {
        game.Start();
        WaitForTitle();
        var gameEvent = WebMasterData.Instance.Master.masterEvent.Find(static gameEvent => gameEvent.active_flag == EventKind.ScoreAttack)!;
        var data = new SceneObject("Data").Add<StoryScenarioData>();
        data.FetchRanking(gameEvent);
        game.Host.RunUntil(() => data.IsRankingReady);
        VoteData.EntryList = [new()];
        Assert.NotEqual(0, StoryScenarioData.GetRanking(gameEvent).GetTime);
        AccountCache.Clear();
        Assert.Equal(0, StoryScenarioData.GetRanking(gameEvent).GetTime);
        Assert.Empty(VoteData.EntryList);
    }

    [Fact]
    public void Game_restarts_after_midnight()
    {
        game.Start();
        game.TapUntilScene("Home");
        game.Server.Clock.Now += TimeSpan.FromHours(13);
        UserPrefs.Instance.WebAPIUserHome();
        Assert.Contains("日づけがかわりました。", game.AnswerDialog("Ok"));
        game.WaitForScene("CoLogo");
        WaitForTitle();
        UserPrefs.Instance.WebAPIUserHome();
        game.Host.RunUntil(() => UserPrefs.Instance.UserHomeCallbackOk);
    }

    [Fact]
    public void Account_notice_is_shown_before_the_title()
    {
        game.Proxy.Fault = new("account/login", ModifyResponse: static response => response.Replace("\"stateId\":1", "\"stateId\":2"));
        game.Start();
        game.TapUntil(static () => CommonDialog.Instance.IsOpen());
        Assert.Contains("たいせつなおしらせ", game.AnswerDialog("Ok"));
        WaitForTitle();
    }

    [Fact]
    public void Closing_the_maintenance_message_tries_to_log_in()
    {
        game.Proxy.Fault = new("account/boot", """{"maintenance":1,"maintenanceMessage":"おそうじ中","resVersion":1}""");
        game.Start();
        game.TapUntil(static () => CommonDialog.Instance.IsOpen());
        game.AnswerDialog("Ok");
        game.Host.RunUntil(() => game.Proxy.RequestedPaths.Contains("user/profile"));
    }

    [Fact]
    public void Banned_player_can_only_contact_support()
    {
        game.Proxy.Fault = new("account/login", $$"""{"statusCode":{{vosk.SystemErrorCode.BAN_USER}}}""");
        game.Start();
        game.TapUntil(static () => CommonDialog.Instance.IsOpen());
        Assert.Equal("ご利用できません", CommonDialog.Instance.Title.Text);
        game.Tap("InquiryButton");
        Assert.Contains(game.Host.LogLines, static line => line.Contains("/support/inquiry.html?app_version="));
        Assert.False(StartupGame.CanTap("Window/GeneralClose"));
        Assert.DoesNotContain(CommonDialog.Instance.Buttons, static button => button.Active);
    }

    /// <summary>Only the second logo and the warning can be skipped, and only after a short time.</summary>
    [Theory]
    [InlineData(false, 19)]
    [InlineData(true, 10)]
    public void Tapping_shortens_the_logos(bool isTapping, float expectedSeconds)
    {
        game.Start();
        var logo = SceneObject.Find<CoLogoMain>();
        logo.FadeTime = 0.5f;
        logo.LogoWaiteTime = 3;
        logo.LogoSkipableTime = 5;
        logo.CautionWaiteTime = 3;
        logo.CautionSkipableTime = 5;
        while (game.Proxy.RequestedPaths.Count == 0)
        {
            if (isTapping)
                game.Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));
            else
                game.Host.RunFrames();
        }

        Assert.InRange(Clock.Real, expectedSeconds, expectedSeconds + 0.5f);
    }

    [Fact]
    public void Warning_stays_while_a_dialog_is_open()
    {
        game.Start();
        game.Host.RunUntil(() => game.Host.Get("Caution").Get<Picture>().Alpha == 1);
        game.Tap("CacheClear");
        game.Host.RunFrames(900);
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
        Assert.Equal(userCode, game.Host.Text("UserID_Obj/UserID"));
    }
}
