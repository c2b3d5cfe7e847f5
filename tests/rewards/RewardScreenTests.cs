using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Rewards;

/// <summary>The way from the title to home, the present box and the missions, played by touch.</summary>
public sealed class RewardScreenTests : KnownPlayerTests
{
    [Fact]
    public void A_day_begins_with_bonuses_friends_news_and_missions()
    {
        world.Start();
        world.TouchTo("Title");
        Touch("LoginBonus");
        int bonuses = world.Server.GetState(player).Presents.Count;
        for (int i = 0; i < bonuses; i++)
        {
            world.Tap("Button_OK");
            Assert.Contains("プレゼントボックス", world.Answer("Ok"));
        }
        world.See("FriendSelect");
        for (int i = 0; Scenes.Active != "News"; i++)
        {
            Assert.True(i < 300, $"{Scenes.Active} leads nowhere: {(CommonDialog.Instance.IsOpen() ? CommonDialog.Instance.Body.Text : "")}");
            world.Host.Frames(5);
            if (Array.Find(["Buttons/Ok", "Buttons/Yes", "Forward", "ForwardButton"], StartWorld.CanTap) is { } way)
                world.Host.Tap(way);
        }
        world.See("News");
        world.Tap("OkButton");
        world.See("MissionPanel");
        TapAll("Ok");
        world.Tap("BackButton");
        world.See("Home");
    }

    [Theory]
    [InlineData(1, "連続4日目")]
    [InlineData(3, "4日目")]
    public void A_limited_bonus_goes_on_after_missed_days_but_not_in_a_row(int daysAway, string told)
    {
        int today = JapanTime.Day(world.Server.Clock.Now.ToUnixTimeSeconds());
        world.Server.Change(player, state =>
        {
            (state.LoginDay, state.SerialLogins, state.NewLoginBonuses) = (today - daysAway, 3, []);
            state.LoginBonusDays["lgb_2_0001"] = 3;
        });
        world.Start();
        world.TouchTo("Title");
        Touch("LoginBonus");
        world.Tap("Button_OK");
        world.Answer("Ok");
        world.Tap("Button_OK");
        Assert.Equal(told, world.Host.Text("LoginCount2"));
    }

    [Fact]
    public void News_that_were_read_are_told_to_the_server()
    {
        Enter();
        int unread = StartWorld.User.NoticeInfo.Count(static notice => notice.isRead == 0);
        NewsMain.FromTitle = false;
        Open("News");
        world.Host.Frames(5);
        world.Host.Tap(SceneObject.Find<NewsMain>().BannerGrid.Self.Child(0));
        world.Tap("BackButton");
        world.Tap("OkButton");
        world.See("Home");
        Assert.Equal((unread - 1, unread - 1), (StartWorld.User.NoticeCount, StartWorld.User.NoticeInfo.Count(static notice => notice.isRead == 0)));
    }

    [Fact]
    public void A_lost_line_is_told_above_an_open_page()
    {
        Enter();
        NewsMain.FromTitle = false;
        Open("News");
        world.Host.Tap(SceneObject.Find<NewsMain>().BannerGrid.Self.Child(0));
        world.Host.Until(static () => SceneObject.Find<WebViewManager>().ViewActive);
        world.Wire.Fault = new NetworkFault("register_notice_state");
        world.Tap("Dialog/inside/top/Close");
        world.Host.Until(static () => StartWorld.CanTap("Buttons/Retry"));
        world.Wire.Fault = null;
        world.Tap("Buttons/Retry");
        world.See("Home");
    }

    [Fact]
    public void A_thousand_presents_are_received_after_one_press()
    {
        world.Server.Change(player, static state =>
        {
            state.Presents = [.. Enumerable.Range(1, 1000).Select(static id => new PresentInfo
            {
                presentId = id, itemType = id % 100 == 1 ? ItemKind.Card : ItemKind.Item, itemId = id % 100 == 1 ? "crd_31_0001" : "itm_agepo",
                count = 1, title = "", message = "", conditionId = "", receiveTime = id,
            })];
            state.LastPresentId = 1000;
            state.Profile.boxSize = 0;
        });
        int coins = player.Profile().resource.ageageCoin;
        Enter();
        Open("Present");
        Assert.Equal("1/10", world.Host.Text("PageCntObj"));
        int room = StartWorld.User.CardBoxMax - CharacterData.Instance.GetIdolCount(), cards = Math.Min(room, 10);
        world.Wire.RequestedPaths.Clear();
        world.Tap("MasseReceiveButton");
        world.Host.Until(CommonDialog.Instance.IsOpen);
        Assert.Equal(10, world.Host.Get("Received/rows").ChildCount);
        TapAll("Buttons/Ok");
        Assert.Equal((990 + cards + 9) / 10, world.Wire.RequestedPaths.Count(static path => path == "present/receive"));
        Assert.Equal((coins + 990, 10 - cards), (StartWorld.User.Resource.ageageCoin, world.Server.GetState(player).Presents.Count));

        // An empty box leads home. Its cards may have opened chapters.
        world.See("Home");
        Assert.Contains("user/register_chapter_state", world.Wire.RequestedPaths);
    }

    [Fact]
    public void A_present_on_the_second_page_is_the_one_that_is_received()
    {
        world.Server.Change(player, static state => state.Presents = [.. Enumerable.Range(1, 110).Select(static id => new PresentInfo
        {
            presentId = id, itemType = ItemKind.Item, itemId = "itm_agepo", count = 1, title = "", message = "", conditionId = "", receiveTime = id,
        })]);
        Enter();
        Open("Present");
        world.Tap("PageArrowObj/next");
        world.Host.Tap(world.Host.Get("BannerGrid").Child(1).FindChild("ButtonReceive"));
        TapAll("Buttons/Ok");
        // The newest come first, 100 on a page.
        Assert.Equal([9], Enumerable.Range(1, 110).Except(world.Server.GetState(player).Presents.Select(static present => (int)present.presentId)));
    }

    [Fact]
    public void What_the_player_cannot_hold_stays_in_the_box_and_is_said()
    {
        world.Server.Change(player, static state =>
        {
            state.Items["pit_0001"] = 96;
            state.Presents = [.. Enumerable.Range(1, 2).Select(static id => new PresentInfo
            {
                presentId = id, itemType = ItemKind.Item, itemId = "pit_0001", count = id == 1 ? 1 : 150, title = "", message = "", conditionId = "", receiveTime = id,
            })];
            // Of a card that this game does not know yet nothing is said.
            state.Presents.Add(new() { presentId = 3, itemType = ItemKind.Card, itemId = "crd_99_0001", count = 1, title = "", message = "", conditionId = "" });
        });
        Enter();
        Open("Present");
        world.Tap("MasseReceiveButton");
        Assert.Equal("テンションドリンク", ReadReceived());
        Assert.Equal("テンションドリンク×2", ReadReceived());
        Assert.Contains("もちもの", world.Answer("Ok"));
        Assert.Equal([148, 1], world.Server.GetState(player).Presents.Select(static present => present.count));
        world.Tap("BackButton");
        world.See("Home");
    }

    [Fact]
    public void A_present_that_the_tables_do_not_know_takes_no_picture_from_another()
    {
        world.Server.Change(player, static state => state.Presents = [.. ((string[])["itm_new", "itm_jewel"]).Select(static (item, i) => new PresentInfo
        {
            presentId = i + 1, itemType = ItemKind.Item, itemId = item, count = 1, title = "", message = "", conditionId = "", receiveTime = i,
        })]);
        Enter();
        Open("Present");
        var rows = SceneObject.Find<PresentBanner>().BannerGrid.Self;
        SceneObject.Find<PresentMain>().OnClickReceive(rows.Child(0));
        world.Host.Until(CommonDialog.Instance.IsOpen);
        Assert.Equal(1, rows.ChildCount);
        Assert.Equal("", rows.Child(0).Get<PresentRow>().Icon.SpriteName);
    }

    [Fact]
    public void A_present_tells_the_days_that_are_left_unless_it_stays_for_ever()
    {
        long now = world.Server.Clock.Now.ToUnixTimeSeconds();
        world.Server.Change(player, state => state.Presents = [.. ((long[])[0, now + (36 * 3600), long.MaxValue]).Select(static (end, i) => new PresentInfo
        {
            presentId = i + 1, itemType = ItemKind.Item, itemId = "itm_jewel", count = 1, title = "", message = "", conditionId = "", expireTime = end,
        })]);
        Enter();
        Open("Present");
        var rows = SceneObject.Find<PresentBanner>().BannerGrid.Self;
        Assert.Equal(["", "", "あと1日"], Enumerable.Range(0, 3).Select(i => rows.Child(i).Get<PresentRow>().Rest.Text).Order(StringComparer.Ordinal));
    }

    [Fact]
    public void No_bar_leads_away_before_the_player_has_read_that_the_box_is_empty()
    {
        Enter();
        Open("Present");
        world.Tap("MasseReceiveButton");
        world.Answer("Ok");
        for (; !CommonDialog.Instance.IsOpen(); world.Host.Frames())
            Assert.False(StartWorld.CanTap("Stamina/Plus"));
        Assert.Contains("からっぽ", world.Answer("Ok"));
        world.See("Home");
    }

    [Fact]
    public void Cleared_missions_are_received_by_themselves()
    {
        world.Server.Change(player, static state =>
        {
            foreach (var done in (MissionCondition[])[MissionCondition.Lessons, MissionCondition.SkillsUsed])
                state.Done[done] = state.DoneToday[done] = 10;
            state.Done[MissionCondition.StagesCleared] = 30;
        });
        Enter();
        int presents = world.Server.GetState(player).Presents.Count;
        MissionPanelMain.FromTitle = false;
        Open("MissionPanel");
        int read = TapAll("Receive/Ok");
        Assert.InRange(read, 4, 10);
        Assert.Equal(presents + read, world.Server.GetState(player).Presents.Count);
        Assert.DoesNotContain(StartWorld.User.MissionInfo, static mission => mission.state == 1);
        Assert.True(world.Host.Get("RecordList/Grid").Child(0).Get<MissionRow>().Ribbon.Self.Active);

        var list = world.Host.Get("RecordList").Get<MissionList>();
        int last = list.Grid.Self.ChildCount - 1;
        list.ScrollTo(last);
        float foot = list.View.Self.Position.Y - (list.View.Area.Height / 2);
        Assert.Equal(list.Grid.Self.Position.Y - ((last + 0.5f) * list.Grid.CellHeight), foot, 1f);

        world.Tap("TabDaily");
        Assert.True(world.Host.Get("TabDaily/Frame").Active);
        world.Tap("TabBeginner");
        Assert.False(world.Host.Get("MissionArrowBase/previous").Active, "The second picture was left behind.");
        Assert.True(StartWorld.CanTap("Frame/Buttons/Team"));
        world.Tap("BackButton");
        world.See("Home");
    }

    [Fact]
    public void The_missions_of_the_day_open_at_the_picture_with_a_reward()
    {
        world.Server.Change(player, static state => state.Done[MissionCondition.Lessons] = 1);
        Enter();
        var missions = WebMasterData.Instance.Master.masterMission;
        missions.Find(static row => row.id == "mis_1_0001")!.display_order = 0;
        missions.Add(new() { id = "tenth", mission_type = 1, display_order = 1, name = "", description = "", item_id = "itm_jewel" });
        MissionPanelMain.FromTitle = false;
        Open("MissionPanel");
        Assert.Equal(2, TapAll("Receive/Ok"));
        Assert.True(world.Host.Get("MissionArrowBase/previous").Shown);
        Assert.DoesNotContain("SE_NEXT", world.Host.Played);
    }

    [Fact]
    public void Missions_of_a_day_that_is_over_are_not_said_to_be_received()
    {
        Enter();
        Assert.Contains(StartWorld.User.MissionInfo, static mission => mission.state == 1);
        world.Server.Clock.Now += TimeSpan.FromDays(1);
        MissionPanelMain.FromTitle = false;
        Open("MissionPanel");
        Assert.Equal(0, TapAll("Receive/Ok"));
        world.Tap("BackButton");
    }

    /// <summary>Without beginner missions the way from the title leads on by itself, past the day's pictures.</summary>
    [Fact]
    public void An_old_hand_sees_the_promotions_and_is_home()
    {
        world.Server.Change(player, state =>
        {
            foreach (var mission in player.Post<ResponseMasterGetList>(new RequestMasterGetList()).masterMission.Where(static row => row.mission_type == 0))
                state.MissionsReceived.Add(mission.id);
        });
        Enter();
        MissionPanelMain.FromTitle = true;
        Bars.Close();
        NullScene.MoveNextRootScene("MissionPanel");
        world.See("Advertise");
        world.Tap("ReadSkip");
        for (int i = 0; Scenes.Active == "Advertise"; i++)
        {
            Assert.True(i < 300);
            world.Host.Frames(5);
            if (StartWorld.CanTap("NextButton"))
                world.Host.Tap("NextButton");
        }
        world.See("Home");
        NullScene.MoveNextRootScene("Advertise");
        world.See("Home");
    }

    [Theory]
    [InlineData("request")]
    [InlineData("answer")]
    [InlineData("game")]
    public void A_film_whose_reward_was_lost_on_the_way_pays_when_the_player_comes_home(string lost)
    {
        Enter();
        int stamina = StartWorld.User.Resource.stamina;
        var ads = SceneObject.Find<AdsManager>();
        Device.Ads = new QuickAds();
        world.Wire.Fault = lost == "game" ? null : new NetworkFault("recover_stamina", Arrives: lost == "answer");
        ads.ShowStaminaAd();
        world.Answer("Yes");
        world.Host.Until(() => UserPrefs.Instance.UnacquiredReward.AdsCode != "" && (lost == "game" || CommonDialog.Instance.IsOpen()));
        world.Wire.Fault = null;
        string code = UserPrefs.Instance.UnacquiredReward.AdsCode;
        world.Restart();
        world.TouchTo("Title");
        world.TouchTo("Home");
        Assert.Equal(code, UserPrefs.Instance.UnacquiredReward.AdsCode);
        world.Answer("Ok");
        Assert.Contains("スタミナ", world.Answer("Ok"));
        Assert.Equal(("", stamina + StartWorld.User.StaminaMax / 2), (UserPrefs.Instance.UnacquiredReward.AdsCode, StartWorld.User.Resource.stamina));
    }

    /// <summary>Retry repeats the request under its number; closing the dialog makes a new one. The film is paid once all the same.</summary>
    [Fact]
    public void Whoever_closes_the_error_after_a_film_asks_anew_and_is_paid_once()
    {
        Enter();
        int stamina = StartWorld.User.Resource.stamina;
        Device.Ads = new QuickAds();
        world.Wire.Fault = new NetworkFault("recover_stamina", Arrives: true);
        SceneObject.Find<AdsManager>().ShowStaminaAd();
        world.Answer("Yes");
        world.Answer("Retry");
        world.Host.Until(static () => CommonDialog.Instance.IsOpen());
        world.Tap("Window/GeneralClose");
        world.Wire.Fault = null;
        world.Host.Until(static () => !CommonDialog.Instance.IsOpen());
        Assert.Contains("スタミナ", world.Answer("Ok"));
        Assert.Equal((stamina + StartWorld.User.StaminaMax / 2, 1), (StartWorld.User.Resource.stamina, StartWorld.User.adsCount));
        Assert.Equal(2, world.Wire.Sent.Where(static request => request.Path.EndsWith("recover_stamina")).Distinct().Count());
    }

    sealed class QuickAds : IAds
    {
        public bool Ready => true;

        public void SetUp(string id, bool test)
        {
        }

        public void Show(Action<int> done) => done(2);
    }

    void Enter()
    {
        world.Start();
        world.TouchTo("Title");
        world.TouchTo("Home");
    }

    /// <summary>The present that the dialog shows.</summary>
    string ReadReceived()
    {
        world.Host.Until(static () => CommonDialog.Instance.IsOpen());
        string name = world.Host.Text("Received/one/name");
        Assert.StartsWith("だいじに", world.Answer("Ok"));
        return name;
    }

    /// <summary>Answers whatever asks for it, until nothing has asked for some seconds.</summary>
    int TapAll(string button)
    {
        int taps = 0;
        for (int quiet = 0; quiet < 60; quiet++)
        {
            world.Host.Frames(5);
            if (!StartWorld.CanTap(button))
                continue;
            world.Host.Tap(button);
            world.Host.Frames(2);
            taps++;
            quiet = 0;
        }
        return taps;
    }

    void Touch(string scene) => world.TouchUntil(() => Scenes.Active == scene);

    void Open(string scene)
    {
        NullScene.MoveNextScene(scene);
        world.See(scene);
    }
}
