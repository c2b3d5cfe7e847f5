using net;

namespace Velmira.Tests.Startup;

/// <summary>A player whom the server knows opens the game.</summary>
public sealed class StartUpTests : IDisposable
{
    const string Config = "config_android.json";

    readonly StartWorld world = new();
    readonly string userCode;

    public StartUpTests()
    {
        using var player = TestClient.AfterTutorial(world.Server);
        userCode = player.Profile().profile.userCode;
        StartWorld.Know(player);
    }

    public void Dispose() => world.Dispose();

    [Fact]
    public void The_second_start_is_quick_and_asks_only_for_what_is_new()
    {
        world.Start();
        SeeTitle();
        world.Wire.RequestedPaths.Clear();

        world.Restart();
        SeeTitle();
        Assert.InRange(Clock.Real, 0, 4);
        Assert.Equal(
            ["web/config/" + Config, "account/boot", "account/login", "user/profile", "BM.data"],
            world.Wire.RequestedPaths.Select(static path => path.StartsWith("bundles") ? path.Split('/')[^1] : path));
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
    [InlineData("BM.data", null, "データを読みこめませんでした。", "Retry")]
    [InlineData("/Card.assetBundle", null, "データを読みこめませんでした。", "CacheClear")]
    public void What_fails_is_told_and_the_player_gets_in_later(string path, string? answer, string text, string button)
    {
        world.Wire.Fault = new(path, answer);
        world.Start();
        world.TouchUntil(static () => CommonDialog.Instance.IsOpen());
        Assert.Contains(text, CommonDialog.Instance.Body.Text);
        world.Wire.Fault = null;
        world.Tap((button == "GeneralClose" ? "Window/" : "Buttons/") + button);
        SeeTitle();
    }

    [Fact]
    public void Without_a_network_the_game_says_so_and_waits_for_it()
    {
        world.Start();
        Device.Online = false;
        world.TouchUntil(static () => CommonDialog.Instance.IsOpen());
        Assert.StartsWith("ネットワークに接続できません。", world.Answer("Ok"));
        Device.Online = true;
        SeeTitle();
    }

    [Fact]
    public void A_game_that_may_not_begin_says_why()
    {
        SceneBoot.Refusal = "もう開いています。";
        Scenes.Load("Boot");
        world.Host.Until(static () => StartWorld.CanTap("Unpermit/Dialog/Ok"));
        Assert.Equal(("Boot", SceneBoot.Refusal), (Scenes.Active, world.Host.Text("Dialog/text")));
    }

    /// <summary>What lasts lies with the game's own server: preferences that are gone, damaged or another's cost nothing.</summary>
    [Theory]
    [InlineData("", 0)]
    [InlineData("{dam", 0)]
    [LinuxData("bad sector", 0)]
    [InlineData("KEY_DATE", 7)]
    [InlineData("KEY_ENC", 7)]
    [InlineData("KEY_ENC_IV", 7)]
    [InlineData("KEY_ENC_IV", 40)]
    [InlineData("KEY_SAVE", 7)]
    [InlineData("KEY_SAVE", 60)]
    [InlineData("KEY_SAVE", 100)]
    [InlineData("another computer's", 0)]
    public void A_player_outlives_the_preferences(string damage, int place)
    {
        world.ServerIsOwn = true;
        if (damage == "another computer's")
        {
            StartWorld.User.UUId = Guid.NewGuid().ToString();
            UserPrefs.Instance.Save();
        }
        world.Restart(meanwhile: Damage);
        // Closed before the game has logged in: by now there are new preferences.
        world.Restart();
        SeeTitle();

        void Damage(string file)
        {
            if (damage == "")
                File.Delete(file);
            else if (damage[0] == '{')
                File.WriteAllText(file, damage);
            else if (damage == "bad sector")
                BadSector.Simulate(file);
            else if (damage.StartsWith("KEY"))
            {
                string text = File.ReadAllText(file), start = $"\"{damage}\":\"";
                int at = text.IndexOf(start) + start.Length + place;
                File.WriteAllText(file, text[..at] + (text[at] == 'A' ? 'B' : 'A') + text[(at + 1)..]);
            }
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Whose_account_is_gone_may_begin_anew(bool serverIsOwn)
    {
        if (serverIsOwn)
        {
            world.ServerIsOwn = true;
            world.Server.RestartWithoutData();
        }
        (StartWorld.User.UUId, StartWorld.User.AccountId) = (Guid.NewGuid().ToString(), 4711);
        UserPrefs.Instance.Save();
        world.Start();
        world.TouchUntil(static () => CommonDialog.Instance.IsOpen());
        Assert.Contains("見つかりません", world.Answer("Yes"));
        world.TouchTo("Title");
        Assert.Equal((false, 0), (Logined.Instance.IsLogined, StartWorld.User.AccountId));
    }

    [Fact]
    public void The_next_account_is_not_shown_the_places_of_the_last()
    {
        world.Start();
        SeeTitle();
        var evt = WebMasterData.Instance.Master.masterEvent.Find(static evt => evt.active_flag == EventKind.ScoreAttack)!;
        var data = new SceneObject("Data").Add<StoryScenarioData>();
        data.FetchRanking(evt);
        world.Host.Until(() => data.RankingReady);
        VoteData.EntryList = [new()];
        Assert.NotEqual(0, StoryScenarioData.GetRanking(evt).GetTime);
        DailyFlags.Delete();
        Assert.Equal((0, 0), (StoryScenarioData.GetRanking(evt).GetTime, VoteData.EntryList.Count));
    }

    [Fact]
    public void After_midnight_the_game_begins_again_with_the_new_day()
    {
        world.Start();
        world.TouchTo("Home");
        world.Server.Clock.Now += TimeSpan.FromHours(13);
        UserPrefs.Instance.WebAPIUserHome();
        Assert.Contains("日づけがかわりました。", world.Answer("Ok"));
        world.See("CoLogo");
        SeeTitle();
        UserPrefs.Instance.WebAPIUserHome();
        world.Host.Until(() => UserPrefs.Instance.UserHomeCallbackOk);
    }

    [Fact]
    public void A_word_about_the_account_is_read_before_the_game_goes_on()
    {
        world.Wire.Fault = new("account/login", Change: static answer => answer.Replace("\"stateId\":1", "\"stateId\":2"));
        world.Start();
        world.TouchUntil(static () => CommonDialog.Instance.IsOpen());
        Assert.Contains("たいせつなおしらせ", world.Answer("Ok"));
        SeeTitle();
    }

    [Fact]
    public void Who_has_read_of_maintenance_may_try_all_the_same()
    {
        world.Wire.Fault = new("account/boot", """{"maintenance":1,"maintenanceMessage":"おそうじ中","resVersion":1}""");
        world.Start();
        world.TouchUntil(static () => CommonDialog.Instance.IsOpen());
        world.Answer("Ok");
        world.Host.Until(() => world.Wire.RequestedPaths.Contains("user/profile"));
    }

    [Fact]
    public void A_barred_player_is_left_with_the_way_to_the_support()
    {
        world.Wire.Fault = new("account/login", """{"statusCode":101004}""");
        world.Start();
        world.TouchUntil(static () => CommonDialog.Instance.IsOpen());
        Assert.Equal("ご利用できません", CommonDialog.Instance.Title.Text);
        world.Tap("InquiryButton");
        Assert.Contains(world.Host.Logged, static line => line.Contains("/support/inquiry.html?app_version="));
        Assert.False(StartWorld.CanTap("Window/GeneralClose") || CommonDialog.Instance.Buttons.Any(static button => button.Active));
    }

    /// <summary>The first logo cannot be cut short; the second and the caution can, after a moment.</summary>
    [Theory]
    [InlineData(false, 19)]
    [InlineData(true, 10)]
    public void Logos_take_their_time_unless_somebody_taps(bool taps, float seconds)
    {
        world.Start();
        var logo = SceneObject.Find<CoLogoMain>();
        (logo.FadeTime, logo.LogoWaiteTime, logo.LogoSkipableTime, logo.CautionWaiteTime, logo.CautionSkipableTime) = (0.5f, 3, 5, 3, 5);
        while (world.Wire.RequestedPaths.Count == 0)
        {
            if (taps)
                world.Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));
            else
                world.Host.Frames();
        }
        Assert.InRange(Clock.Real, seconds, seconds + 0.5f);
    }

    /// <summary>Whoever asks about the data while the caution is shown has time to think.</summary>
    [Fact]
    public void The_caution_waits_for_the_question_that_lies_over_it()
    {
        world.Start();
        world.Host.Until(() => world.Host.Get("Caution").Get<Picture>().Alpha == 1);
        world.Tap("CacheClear");
        world.Host.Frames(900);
        Assert.Empty(world.Wire.RequestedPaths);
        world.Tap("Dialog/Yes");
        world.Tap("Dialog2/Ok");
        world.See("CoLogo");
        SeeTitle();
    }

    /// <summary>The title greets this player and no other.</summary>
    void SeeTitle()
    {
        world.TouchTo("Title");
        Assert.Equal((true, userCode), (Logined.Instance.IsLogined, world.Host.Text("UserID_Obj/UserID")));
    }
}
