using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Rewards;

/// <summary>Tests the screens between the title and home, the present box and the missions.</summary>
public sealed class RewardScreenTests : ExistingPlayerTests
{
    [Fact]
    public void First_login_of_the_day_shows_bonuses_friends_news_and_missions()
    {
        game.Start();
        game.TapUntilScene("Title");
        TouchToScene("LoginBonus");
        int bonuses = game.Server.GetState(player).Presents.Count;
        for (int i = 0; i < bonuses; i++)
        {
            game.Tap("Button_OK");
            Assert.Contains("プレゼントボックス", game.AnswerDialog("Ok"));
        }
        game.WaitForScene("FriendSelect");
        for (int i = 0; Scenes.Active != "News"; i++)
        {
            Assert.True(i < 300, $"{Scenes.Active} leads nowhere: {(CommonDialog.Instance.IsOpen() ? CommonDialog.Instance.Body.Text : "")}");
            game.Host.Frames(5);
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
        game.Start();
        game.TapUntilScene("Title");
        TouchToScene("LoginBonus");
        game.Tap("Button_OK");
        game.AnswerDialog("Ok");
        game.Tap("Button_OK");
        Assert.Equal(expectedText, game.Host.Text("LoginCount2"));
    }

    [Fact]
    public void Leaving_the_news_reports_read_notices()
    {
        StartAtHome();
        int unread = StartupGame.User.NoticeInfo.Count(static notice => notice.isRead == 0);
        NewsMain.FromTitle = false;
        Open("News");
        game.Host.Frames(5);
        game.Host.Tap(SceneObject.Find<NewsMain>().BannerGrid.Self.Child(0));
        game.Tap("BackButton");
        game.Tap("OkButton");
        game.WaitForScene("Home");
        Assert.Equal(unread - 1, StartupGame.User.NoticeCount);
        Assert.Equal(unread - 1, StartupGame.User.NoticeInfo.Count(static notice => notice.isRead == 0));
    }

    [Fact]
    public void Connection_error_appears_above_an_open_page()
    {
        StartAtHome();
        NewsMain.FromTitle = false;
        Open("News");
        game.Host.Tap(SceneObject.Find<NewsMain>().BannerGrid.Self.Child(0));
        game.Host.Until(static () => SceneObject.Find<WebViewManager>().ViewActive);
        game.Proxy.Fault = new NetworkFault("register_notice_state");
        game.Tap("Dialog/inside/top/Close");
        game.Host.Until(static () => StartupGame.CanTap("Buttons/Retry"));
        game.Proxy.Fault = null;
        game.Tap("Buttons/Retry");
        game.WaitForScene("Home");
    }

    [Fact]
    public void One_tap_receives_a_thousand_presents()
    {
        game.Server.ChangeState(player, static state =>
        {
            state.Presents = [.. Enumerable.Range(1, 1000).Select(static id => new PresentInfo
            {
                presentId = id, itemType = id % 100 == 1 ? ItemKind.Card : ItemKind.Item, itemId = id % 100 == 1 ? "crd_31_0001" : "itm_agepo",
                count = 1, title = "", message = "", conditionId = "", receiveTime = id,
            })];
            state.LastPresentId = 1000;
            state.Profile.boxSize = 0;
        });
        int coins = player.GetProfile().resource.ageageCoin;
        StartAtHome();
        Open("Present");
        Assert.Equal("1/10", game.Host.Text("PageCntObj"));
        int freeSlots = StartupGame.User.CardBoxMax - CharacterData.Instance.GetIdolCount(), cards = Math.Min(freeSlots, 10);
        game.Proxy.RequestedPaths.Clear();
        game.Tap("MasseReceiveButton");
        game.Host.Until(CommonDialog.Instance.IsOpen);
        Assert.Equal(10, game.Host.Get("Received/rows").ChildCount);
        TapAll("Buttons/Ok");
        Assert.Equal((990 + cards + 9) / 10, game.Proxy.RequestedPaths.Count(static path => path == "present/receive"));
        Assert.Equal(coins + 990, StartupGame.User.Resource.ageageCoin);
        Assert.Equal(10 - cards, game.Server.GetState(player).Presents.Count);

        // The home screen opens after the box is empty. The chapters are updated, because new cards may unlock some.
        game.WaitForScene("Home");
        Assert.Contains("user/register_chapter_state", game.Proxy.RequestedPaths);
    }

    [Fact]
    public void Second_page_receives_the_tapped_present()
    {
        game.Server.ChangeState(player, static state => state.Presents = [.. Enumerable.Range(1, 110).Select(static id => new PresentInfo
        {
            presentId = id, itemType = ItemKind.Item, itemId = "itm_agepo", count = 1, title = "", message = "", conditionId = "", receiveTime = id,
        })]);
        StartAtHome();
        Open("Present");
        game.Tap("PageArrowObj/next");
        game.Host.Tap(game.Host.Get("BannerGrid").Child(1).FindChild("ButtonReceive"));
        TapAll("Buttons/Ok");
        // Presents are sorted from newest to oldest, with 100 per page.
        Assert.Equal([9], Enumerable.Range(1, 110).Except(game.Server.GetState(player).Presents.Select(static present => (int)present.presentId)));
    }

    [Fact]
    public void Presents_over_the_limit_stay_in_the_box_with_a_notice()
    {
        game.Server.ChangeState(player, static state =>
        {
            state.Items["pit_0001"] = 96;
            state.Presents = [.. Enumerable.Range(1, 2).Select(static id => new PresentInfo
            {
                presentId = id, itemType = ItemKind.Item, itemId = "pit_0001", count = id == 1 ? 1 : 150, title = "", message = "", conditionId = "", receiveTime = id,
            })];
            // There is no notice for cards that aren't in the master data.
            state.Presents.Add(new() { presentId = 3, itemType = ItemKind.Card, itemId = "crd_99_0001", count = 1, title = "", message = "", conditionId = "" });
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
        game.Server.ChangeState(player, static state => state.Presents = [.. ((string[])["itm_new", "itm_jewel"]).Select(static (item, i) => new PresentInfo
        {
            presentId = i + 1, itemType = ItemKind.Item, itemId = item, count = 1, title = "", message = "", conditionId = "", receiveTime = i,
        })]);
        StartAtHome();
        Open("Present");
        var rows = SceneObject.Find<PresentBanner>().BannerGrid.Self;
        SceneObject.Find<PresentMain>().OnClickReceive(rows.Child(0));
        game.Host.Until(CommonDialog.Instance.IsOpen);
        Assert.Equal(1, rows.ChildCount);
        Assert.Equal("", rows.Child(0).Get<PresentRow>().Icon.SpriteName);
    }

    [Fact]
    public void Presents_that_expire_show_the_remaining_days()
    {
        long now = game.Server.Clock.Now.ToUnixTimeSeconds();
        game.Server.ChangeState(player, state => state.Presents = [.. ((long[])[0, now + (36 * 3600), long.MaxValue]).Select(static (end, i) => new PresentInfo
        {
            presentId = i + 1, itemType = ItemKind.Item, itemId = "itm_jewel", count = 1, title = "", message = "", conditionId = "", expireTime = end,
        })]);
        StartAtHome();
        Open("Present");
        var rows = SceneObject.Find<PresentBanner>().BannerGrid.Self;
        Assert.Equal(["", "", "あと1日"], Enumerable.Range(0, 3).Select(i => rows.Child(i).Get<PresentRow>().Rest.Text).Order(StringComparer.Ordinal));
    }

    [Fact]
    public void Header_stays_disabled_until_the_empty_box_notice_opens()
    {
        StartAtHome();
        Open("Present");
        game.Tap("MasseReceiveButton");
        game.AnswerDialog("Ok");
        for (; !CommonDialog.Instance.IsOpen(); game.Host.Frames())
            Assert.False(StartupGame.CanTap("Stamina/Plus"));
        Assert.Contains("からっぽ", game.AnswerDialog("Ok"));
        game.WaitForScene("Home");
    }

    [Fact]
    public void Cleared_missions_are_received_automatically()
    {
        game.Server.ChangeState(player, static state =>
        {
            foreach (var done in (MissionCondition[])[MissionCondition.Lessons, MissionCondition.SkillsUsed])
                state.Done[done] = state.DoneToday[done] = 10;
            state.Done[MissionCondition.StagesCleared] = 30;
        });
        StartAtHome();
        int presents = game.Server.GetState(player).Presents.Count;
        MissionPanelMain.FromTitle = false;
        Open("MissionPanel");
        int received = TapAll("Receive/Ok");
        Assert.InRange(received, 4, 10);
        Assert.Equal(presents + received, game.Server.GetState(player).Presents.Count);
        Assert.DoesNotContain(StartupGame.User.MissionInfo, static mission => mission.state == 1);
        Assert.True(game.Host.Get("RecordList/Grid").Child(0).Get<MissionRow>().Ribbon.Self.Active);

        var list = game.Host.Get("RecordList").Get<MissionList>();
        int last = list.Grid.Self.ChildCount - 1;
        list.ScrollTo(last);
        float bottom = list.View.Self.Position.Y - (list.View.Area.Height / 2);
        Assert.Equal(list.Grid.Self.Position.Y - ((last + 0.5f) * list.Grid.CellHeight), bottom, 1f);

        game.Tap("TabDaily");
        Assert.True(game.Host.Get("TabDaily/Frame").Active);
        game.Tap("TabBeginner");
        Assert.False(game.Host.Get("MissionArrowBase/previous").Active, "The second picture was left behind.");
        Assert.True(StartupGame.CanTap("Frame/Buttons/Team"));
        game.Tap("BackButton");
        game.WaitForScene("Home");
    }

    [Fact]
    public void Missions_open_at_the_picture_with_a_reward()
    {
        game.Server.ChangeState(player, static state => state.Done[MissionCondition.Lessons] = 1);
        StartAtHome();
        var missions = WebMasterData.Instance.Master.masterMission;
        missions.Find(static row => row.id == "mis_1_0001")!.display_order = 0;
        missions.Add(new() { id = "tenth", mission_type = 1, display_order = 1, name = "", description = "", item_id = "itm_jewel" });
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
        Assert.Contains(StartupGame.User.MissionInfo, static mission => mission.state == 1);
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
            foreach (var mission in player.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterMission.Where(static row => row.mission_type == 0))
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
            Assert.True(i < 300);
            game.Host.Frames(5);
            if (StartupGame.CanTap("NextButton"))
                game.Host.Tap("NextButton");
        }
        game.WaitForScene("Home");
        NullScene.MoveNextRootScene("Advertise");
        game.WaitForScene("Home");
    }

    [Theory]
    [InlineData("request")]
    [InlineData("answer")]
    [InlineData("game")]
    public void Lost_ad_reward_is_credited_on_the_home_screen(string lost)
    {
        StartAtHome();
        int stamina = StartupGame.User.Resource.stamina;
        var ads = SceneObject.Find<AdsManager>();
        Device.Ads = new InstantAds();
        game.Proxy.Fault = lost == "game" ? null : new NetworkFault("recover_stamina", ReachesServer: lost == "answer");
        ads.ShowStaminaAd();
        game.AnswerDialog("Yes");
        game.Host.Until(() => UserPrefs.Instance.UnacquiredReward.AdsCode != "" && (lost == "game" || CommonDialog.Instance.IsOpen()));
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
    /// The "Retry" button sends the same request again, but closing the dialog sends a new one. The player must still
    /// get the reward only once.
    /// </summary>
    [Fact]
    public void Closing_the_error_after_an_ad_retries_and_pays_once()
    {
        StartAtHome();
        int stamina = StartupGame.User.Resource.stamina;
        Device.Ads = new InstantAds();
        game.Proxy.Fault = new NetworkFault("recover_stamina", ReachesServer: true);
        SceneObject.Find<AdsManager>().ShowStaminaAd();
        game.AnswerDialog("Yes");
        game.AnswerDialog("Retry");
        game.Host.Until(static () => CommonDialog.Instance.IsOpen());
        game.Tap("Window/GeneralClose");
        game.Proxy.Fault = null;
        game.Host.Until(static () => !CommonDialog.Instance.IsOpen());
        Assert.Contains("スタミナ", game.AnswerDialog("Ok"));
        Assert.Equal(stamina + StartupGame.User.StaminaMax / 2, StartupGame.User.Resource.stamina);
        Assert.Equal(1, StartupGame.User.adsCount);
        Assert.Equal(2, game.Proxy.Requests.Where(static request => request.Path.EndsWith("recover_stamina")).Distinct().Count());
    }

    sealed class InstantAds : IAds
    {
        public bool IsReady => true;

        public void SetUp(string id, bool isTest)
        {
        }

        public void Show(Action<int> callback) => callback(2);
    }

    void StartAtHome()
    {
        game.Start();
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");
    }

    /// <summary>Returns the name of the received present and closes its dialog.</summary>
    string ReadReceivedPresent()
    {
        game.Host.Until(static () => CommonDialog.Instance.IsOpen());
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
        for (int quiet = 0; quiet < 60; quiet++)
        {
            game.Host.Frames(5);
            if (!StartupGame.CanTap(button))
                continue;
            game.Host.Tap(button);
            game.Host.Frames(2);
            taps++;
            quiet = 0;
        }
        return taps;
    }

    void TouchToScene(string scene) => game.TapUntil(() => Scenes.Active == scene);

    void Open(string scene)
    {
        NullScene.MoveNextScene(scene);
        game.WaitForScene(scene);
    }
}
