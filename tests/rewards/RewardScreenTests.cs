using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Rewards;

/// <summary>Tests the present box, the missions, and the screens shown between the title and home.</summary>
public sealed class RewardScreenTests : ExistingPlayerTests
{
    [Fact]
    public void First_login_of_the_day_shows_bonuses_friends_news_and_missions()
    {
        StartAtLoginBonus();
        int bonusCount = game.Server.GetState(player).Presents.Count;
        for (int i = 0; i < bonusCount; i++)
        {
            game.Tap("Button_OK");
            Assert.Contains("プレゼントボックス", game.AnswerDialog("Ok"));
        }

        // Confirm everything on the friend screens.
        game.WaitForScene("FriendSelect");
        for (int i = 0; Scenes.Active != "News"; i++)
        {
            Assert.True(i < 300, $"The game is stuck in {Scenes.Active}. Last dialog: {CommonDialog.Instance.Body.Text}");
            game.Host.RunFrames(5);
            if (Array.Find(["Buttons/Ok", "Buttons/Yes", "Forward", "ForwardButton"], StartupGame.CanTap) is { } button)
                game.Host.Tap(button);
        }

        game.WaitForScene("News");
        game.Tap("OkButton");
        game.WaitForScene("MissionPanel");
        TapAll("Ok");
        game.Tap("BackButton");
        game.WaitForScene("Home");
    }

    [Theory]
    [InlineData(1, "連続4日目")]
    [InlineData(3, "4日目")]
    public void Limited_bonus_continues_after_missed_days(int daysAway, string expectedText)
    {
        int today = JapanTime.GetDay(game.Server.Clock.Now.ToUnixTimeSeconds());
        game.Server.ChangeState(player, state =>
        {
            state.LoginDay = today - daysAway;
            state.SerialLogins = 3;
            state.NewLoginBonuses = [];
            state.LoginBonusDays["lgb_2_0001"] = 3;
        });
        StartAtLoginBonus();
        game.Tap("Button_OK");
        game.AnswerDialog("Ok");
        game.Tap("Button_OK");
        Assert.Equal(expectedText, game.Host.Text("LoginCount2"));
    }

    [Fact]
    public void Leaving_the_news_reports_read_notices()
    {
        StartAtHome();
        int previouslyUnread = CountUnread();
        NewsMain.FromTitle = false;
        Open("News");
        game.Host.RunFrames(5);
        game.Host.Tap(SceneObject.Find<NewsMain>().BannerGrid.Self.Child(0));
        game.Tap("BackButton");
        game.Tap("OkButton");
        game.WaitForScene("Home");
        Assert.Equal(previouslyUnread - 1, StartupGame.User.NoticeCount);
        Assert.Equal(previouslyUnread - 1, CountUnread());

        static int CountUnread() => StartupGame.User.NoticeInfo.Count(static notice => notice.isRead == 0);
    }

    [Fact]
    public void Connection_error_appears_above_an_open_page()
    {
        StartAtHome();
        NewsMain.FromTitle = false;
        Open("News");
        game.Host.Tap(SceneObject.Find<NewsMain>().BannerGrid.Self.Child(0));
        game.Host.RunUntil(static () => SceneObject.Find<WebViewManager>().ViewActive);
        game.Proxy.Fault = new NetworkFault("register_notice_state");
        game.Tap("Dialog/inside/top/Close");
        game.Host.RunUntil(static () => StartupGame.CanTap("Buttons/Retry"));
        game.Proxy.Fault = null;
        game.Tap("Buttons/Retry");
        game.WaitForScene("Home");
    }

    [Fact]
    public void One_tap_claims_a_thousand_presents()
    {
        game.Server.ChangeState(player, static state =>
        {
            // One in a hundred presents is a card. The others are coins.
            state.Presents = [.. Enumerable.Range(1, 1000).Select(static id => id % 100 == 1
                ? CreatePresent(id, "crd_31_0001", ItemKind.Card)
                : CreatePresent(id, "itm_agepo"))];
            state.LastPresentId = 1000;
            state.Profile.boxSize = 0;
        });
        int coins = player.GetProfile().resource.ageageCoin;
        StartAtHome();
        Open("Present");
        Assert.Equal("1/10", game.Host.Text("PageCntObj"));
        int freeSlots = StartupGame.User.CardBoxMax - CharacterData.Instance.GetIdolCount();
        int receivedCards = Math.Min(freeSlots, 10);
        game.Proxy.RequestedPaths.Clear();
        game.Tap("MasseReceiveButton");
        game.Host.RunUntil(CommonDialog.Instance.IsOpen);
        Assert.Equal(10, game.Host.Get("Received/rows").ChildCount);
        TapAll("Buttons/Ok");
        // Each request receives up to ten presents.
        double expectedRequests = Math.Ceiling((990 + receivedCards) / 10.0);
        Assert.Equal(expectedRequests, game.Proxy.RequestedPaths.Count(static path => path == "present/receive"));
        Assert.Equal(coins + 990, StartupGame.User.Resource.ageageCoin);
        Assert.Equal(10 - receivedCards, game.Server.GetState(player).Presents.Count);

        // The home screen opens once the box is empty. The chapters are updated, because new cards may unlock some.
        game.WaitForScene("Home");
        Assert.Contains("user/register_chapter_state", game.Proxy.RequestedPaths);
    }

    [Fact]
    public void Second_page_receives_the_tapped_present()
    {
        game.Server.ChangeState(player, static state =>
            state.Presents = [.. Enumerable.Range(1, 110).Select(static id => CreatePresent(id, "itm_agepo"))]);
        StartAtHome();
        Open("Present");
        game.Tap("PageArrowObj/next");
        game.Host.Tap(game.Host.Get("BannerGrid").Child(1).FindChild("ButtonReceive"));
        TapAll("Buttons/Ok");
        // The newest 100 presents are on page 1. So page 2 starts with present 10, and its second row is present 9.
        var remainingIds = game.Server.GetState(player).Presents.Select(static present => (int)present.presentId);
        Assert.Equal([9], Enumerable.Range(1, 110).Except(remainingIds));
    }

    [Fact]
    public void Presents_over_the_limit_stay_in_the_box_with_a_notice()
    {
        game.Server.ChangeState(player, static state =>
        {
            // The limit for this item is 99.
            state.Items["pit_0001"] = 96;
            state.Presents =
            [
                CreatePresent(2, "pit_0001"), CreatePresent(3, "pit_0001", count: 150),
                // This card isn't in the master data, so the dialog doesn't list it.
                CreatePresent(1, "crd_99_0001", ItemKind.Card),
            ];
        });
        StartAtHome();
        Open("Present");
        game.Tap("MasseReceiveButton");
        Assert.Equal("テンションドリンク", ReadReceivedPresent());
        Assert.Equal("テンションドリンク×2", ReadReceivedPresent());
        Assert.Contains("もちもの", game.AnswerDialog("Ok"));
        Assert.Equal([148, 1], game.Server.GetState(player).Presents.Select(static present => present.count));
        game.Tap("BackButton");
        game.WaitForScene("Home");
    }

    [Fact]
    public void Unknown_item_shows_no_icon()
    {
        game.Server.ChangeState(player, static state => state.Presents = [CreatePresent(1, "itm_new"), CreatePresent(2, "itm_jewel")]);
        StartAtHome();
        Open("Present");
        var rows = SceneObject.Find<PresentBanner>().BannerGrid.Self;
        SceneObject.Find<PresentMain>().OnClickReceive(rows.Child(0));
        game.Host.RunUntil(CommonDialog.Instance.IsOpen);
        Assert.Equal(1, rows.ChildCount);
        Assert.Equal("", rows.Child(0).Get<PresentRow>().Icon.SpriteName);
    }

    [Fact]
    public void Presents_that_expire_show_the_remaining_days()
    {
        long now = game.Server.Clock.Now.ToUnixTimeSeconds();
        long inOneAndAHalfDays = now + (36 * 3600);
        game.Server.ChangeState(player, state => state.Presents =
        [
            CreatePresent(1, "itm_jewel", expireTime: 0), CreatePresent(2, "itm_jewel", expireTime: inOneAndAHalfDays),
            CreatePresent(3, "itm_jewel", expireTime: long.MaxValue),
        ]);
        StartAtHome();
        Open("Present");
        var rows = SceneObject.Find<PresentBanner>().BannerGrid.Self;
        Assert.Equal(["", "あと1日", ""], Enumerable.Range(0, 3).Select(i => rows.Child(i).Get<PresentRow>().Rest.Text));
    }

    [Fact]
    public void Header_stays_disabled_until_the_empty_box_notice_opens()
    {
        StartAtHome();
        Open("Present");
        game.Tap("MasseReceiveButton");
        game.AnswerDialog("Ok");
        while (!CommonDialog.Instance.IsOpen())
        {
            Assert.False(StartupGame.CanTap("Stamina/Plus"));
            game.Host.RunFrames();
        }

        Assert.Contains("からっぽ", game.AnswerDialog("Ok"));
        game.WaitForScene("Home");
    }

    [Fact]
    public void Rewards_of_cleared_missions_are_claimed_automatically()
    {
        game.Server.ChangeState(player, static state =>
        {
            foreach (var condition in (MissionCondition[])[MissionCondition.Lessons, MissionCondition.SkillsUsed])
            {
                state.Done[condition] = 10;
                state.DoneToday[condition] = 10;
            }

            state.Done[MissionCondition.StagesCleared] = 30;
        });
        StartAtHome();
        int presents = game.Server.GetState(player).Presents.Count;
        MissionPanelMain.FromTitle = false;
        Open("MissionPanel");
        int received = TapAll("Receive/Ok");
        Assert.InRange(received, 4, 10);
        Assert.Equal(presents + received, game.Server.GetState(player).Presents.Count);
        Assert.DoesNotContain(StartupGame.User.MissionInfo, static mission => mission.state == MissionState.Cleared);
        Assert.True(game.Host.Get("RecordList/Grid").Child(0).Get<MissionRow>().Ribbon.Self.Active);

        var list = game.Host.Get("RecordList").Get<MissionList>();
        int lastRow = list.Grid.Self.ChildCount - 1;
        list.ScrollTo(lastRow);
        float viewBottom = list.View.Self.Position.Y - (list.View.Area.Height / 2);
        float lastRowBottom = list.Grid.Self.Position.Y - ((lastRow + 0.5f) * list.Grid.CellHeight);
        Assert.Equal(lastRowBottom, viewBottom, 1f);

        game.Tap("TabDaily");
        Assert.True(game.Host.Get("TabDaily/Frame").Active);
        game.Tap("TabBeginner");
        Assert.False(game.Host.Get("MissionArrowBase/previous").Active, "The tab should show its first picture again.");
        Assert.True(StartupGame.CanTap("Frame/Buttons/Team"));
        game.Tap("BackButton");
        game.WaitForScene("Home");
    }

    [Fact]
    public void Missions_open_at_the_picture_with_a_cleared_mission()
    {
        game.Server.ChangeState(player, static state => state.Done[MissionCondition.Lessons] = 1);
        StartAtHome();
        var missions = WebMasterData.Instance.Master.masterMission;
        // Each picture has nine missions, so the tenth daily mission adds a second picture.
        missions.Find(static row => row.id == "mis_1_0001")!.display_order = 0;
        missions.Add(new() { id = "tenth", mission_type = MissionType.Daily, display_order = 1, name = "", description = "", item_id = "itm_jewel" });
        MissionPanelMain.FromTitle = false;
        Open("MissionPanel");
        Assert.Equal(2, TapAll("Receive/Ok"));
        Assert.True(game.Host.Get("MissionArrowBase/previous").IsShown);
        Assert.DoesNotContain("SE_NEXT", game.Host.PlayedClips);
    }

    [Fact]
    public void Expired_daily_missions_are_not_shown_as_received()
    {
        StartAtHome();
        Assert.Contains(StartupGame.User.MissionInfo, static mission => mission.state == MissionState.Cleared);
        game.Server.Clock.Now += TimeSpan.FromDays(1);
        MissionPanelMain.FromTitle = false;
        Open("MissionPanel");
        Assert.Equal(0, TapAll("Receive/Ok"));
        game.Tap("BackButton");
    }

    /// <summary>Without beginner missions, the player skips the mission screen after the title.</summary>
    [Fact]
    public void Player_without_beginner_missions_sees_promotions_then_home()
    {
        game.Server.ChangeState(player, state =>
        {
            var missions = player.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterMission;
            foreach (var mission in missions.Where(static row => row.mission_type == MissionType.Beginner))
                state.MissionsReceived.Add(mission.id);
        });
        StartAtHome();
        MissionPanelMain.FromTitle = true;
        Bars.Close();
        NullScene.MoveNextRootScene("MissionPanel");
        game.WaitForScene("Advertise");
        game.Tap("ReadSkip");
        for (int i = 0; Scenes.Active == "Advertise"; i++)
        {
            Assert.True(i < 300, "The promotions can't be left.");
            game.Host.RunFrames(5);
            if (StartupGame.CanTap("NextButton"))
                game.Host.Tap("NextButton");
        }

        game.WaitForScene("Home");

        // The player has chosen to skip promotions that were already shown.
        NullScene.MoveNextRootScene("Advertise");
        game.WaitForScene("Home");
    }

    /// <param name="lostMessage">If "none", the player quits before the reward arrives.</param>
    [Theory]
    [InlineData("request")]
    [InlineData("response")]
    [InlineData("none")]
    public void Lost_ad_reward_is_credited_on_the_home_screen(string lostMessage)
    {
        StartAtHome();
        int stamina = StartupGame.User.Resource.stamina;
        var ads = SceneObject.Find<AdsManager>();
        Device.Ads = new InstantAds();
        bool failsToConnect = lostMessage != "none";
        if (failsToConnect)
            game.Proxy.Fault = new NetworkFault("recover_stamina", ReachesServer: lostMessage == "response");
        ads.ShowStaminaAd();
        game.AnswerDialog("Yes");
        game.Host.RunUntil(() => UserPrefs.Instance.UnacquiredReward.AdsCode != "");
        if (failsToConnect)
            game.Host.RunUntil(CommonDialog.Instance.IsOpen);
        game.Proxy.Fault = null;
        string code = UserPrefs.Instance.UnacquiredReward.AdsCode;

        game.Restart();
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");
        Assert.Equal(code, UserPrefs.Instance.UnacquiredReward.AdsCode);
        game.AnswerDialog("Ok");
        Assert.Contains("スタミナ", game.AnswerDialog("Ok"));
        Assert.Equal("", UserPrefs.Instance.UnacquiredReward.AdsCode);
        Assert.Equal(stamina + StartupGame.User.StaminaMax / 2, StartupGame.User.Resource.stamina);
    }

    /// <summary>
    /// The "Retry" button sends the same request again, but closing the dialog sends a new one. The player must not get
    /// a second reward for the new request.
    /// </summary>
    [Fact]
    public void Closing_the_error_after_an_ad_retries_and_gives_one_reward()
    {
        StartAtHome();
        int stamina = StartupGame.User.Resource.stamina;
        Device.Ads = new InstantAds();
        game.Proxy.Fault = new NetworkFault("recover_stamina", ReachesServer: true);
        SceneObject.Find<AdsManager>().ShowStaminaAd();
        game.AnswerDialog("Yes");
        game.AnswerDialog("Retry");
        game.Host.RunUntil(static () => CommonDialog.Instance.IsOpen());
        game.Tap("Window/GeneralClose");
        game.Proxy.Fault = null;
        game.Host.RunUntil(static () => !CommonDialog.Instance.IsOpen());
        Assert.Contains("スタミナ", game.AnswerDialog("Ok"));
        Assert.Equal(stamina + StartupGame.User.StaminaMax / 2, StartupGame.User.Resource.stamina);
        Assert.Equal(1, StartupGame.User.adsCount);
        var differentRequests = game.Proxy.Requests.Where(static request => request.Path.EndsWith("recover_stamina")).Distinct();
        Assert.Equal(2, differentRequests.Count());
    }

    /// <summary>Reports each ad as watched to the end, without showing it.</summary>
    sealed class InstantAds : IAds
    {
        public bool IsReady => true;

        public void SetUp(string id, bool isTest)
        {
        }

        public void Show(Action<int> callback) => callback(AdResult.Completed);
    }

    void StartAtLoginBonus()
    {
        game.Start();
        game.TapUntilScene("Title");
        game.TapUntil(static () => Scenes.Active == "LoginBonus");
    }

    void StartAtHome()
    {
        game.Start();
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");
    }

    /// <summary>Creates a present. Higher IDs are newer.</summary>
    static PresentInfo CreatePresent(int id, string itemId, int itemType = ItemKind.Item, int count = 1, long expireTime = 0) => new()
    {
        presentId = id, itemType = itemType, itemId = itemId, count = count, title = "", message = "", conditionId = "",
        receiveTime = id, expireTime = expireTime,
    };

    /// <summary>Returns the name of the received present and closes its dialog.</summary>
    string ReadReceivedPresent()
    {
        game.Host.RunUntil(static () => CommonDialog.Instance.IsOpen());
        string name = game.Host.Text("Received/one/name");
        Assert.StartsWith("だいじに", game.AnswerDialog("Ok"));
        return name;
    }

    /// <summary>
    /// Taps the button whenever it appears, until it hasn't appeared for five seconds. Returns the number of taps.
    /// </summary>
    int TapAll(string button)
    {
        int taps = 0;
        for (int checksWithoutButton = 0; checksWithoutButton < 60; checksWithoutButton++)
        {
            game.Host.RunFrames(5);
            if (!StartupGame.CanTap(button))
                continue;
            game.Host.Tap(button);
            game.Host.RunFrames(2);
            taps++;
            checksWithoutButton = 0;
        }

        return taps;
    }

    void Open(string scene)
    {
        NullScene.MoveNextScene(scene);
        game.WaitForScene(scene);
    }
}
