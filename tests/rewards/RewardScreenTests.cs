using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Rewards;

/// <summary>Tests the present box, the missions, and the screens shown between the title and home.</summary>
public sealed class RewardScreenTests : ExistingPlayerTests
{
    const int PresentsPerPage = 100;

    [Fact]
    public void First_login_of_the_day_shows_bonuses_friends_news_and_missions()
    {
        StartAtLoginBonus();

        // A dialog after each bonus says that it's in the present box.
        int bonusCount = game.Server.GetState(player).Presents.Count;
        for (int i = 0; i < bonusCount; i++)
        {
            game.Tap("Button_OK");
            Assert.Contains("プレゼントボックス", game.AnswerDialog("Ok"));
        }

        game.WaitForScene("FriendSelect");
        ConfirmEverythingUntilNews();

        game.WaitForScene("News");
        game.Tap("OkButton");

        game.WaitForScene("MissionPanel");
        TapAll("Ok");
        game.Tap("BackButton");

        game.WaitForScene("Home");

        void ConfirmEverythingUntilNews()
        {
            for (int i = 0; Scenes.Active != "News"; i++)
            {
                Assert.True(i < 300, $"The game is stuck in {Scenes.Active}. Last dialog: {CommonDialog.Instance.Body.Text}");
                game.Host.RunFrames(5);
                if (Array.Find(["Buttons/Ok", "Buttons/Yes", "Forward", "ForwardButton"], StartupGame.CanTap) is { } button)
                    game.Host.Tap(button);
            }
        }
    }

    /// <summary>The counter starts with 連続 ("in a row") only if the player hasn't missed a day.</summary>
    [Theory]
    [InlineData(1, "連続4日目")]
    [InlineData(3, "4日目")]
    public void Limited_bonus_continues_after_missed_days(int daysSinceLastLogin, string expectedCounter)
    {
        int today = JapanTime.GetDay(game.Server.Clock.Now.ToUnixTimeSeconds());
        game.Server.ChangeState(player, state =>
        {
            state.LoginDay = today - daysSinceLastLogin;
            state.SerialLogins = 3;
            state.NewLoginBonuses = [];
            state.LoginBonusDays["lgb_2_0001"] = 3;
        });

        StartAtLoginBonus();
        CloseDailyBonus();
        game.Tap("Button_OK");

        Assert.Equal(expectedCounter, game.Host.Text("LoginCount2"));

        void CloseDailyBonus()
        {
            game.Tap("Button_OK");
            game.AnswerDialog("Ok");
        }
    }

    [Fact]
    public void Leaving_the_news_reports_read_notices()
    {
        StartAtHome();
        int previouslyUnread = CountUnread();

        OpenFromHome("News");
        game.Host.RunFrames(5);
        game.Host.Tap(SceneObject.Find<NewsMain>().BannerGrid.Self.Child(0));
        game.Tap("BackButton");
        game.Tap("OkButton");
        game.WaitForScene("Home");

        Assert.Equal(previouslyUnread - 1, StartupGame.User.NoticeCount);
        Assert.Equal(previouslyUnread - 1, CountUnread());

        static int CountUnread() => StartupGame.User.NoticeInfo.Count(static notice => notice.isRead == 0);
    }

    /// <summary>The page stays open until the server has responded, so the dialog must open on top of it.</summary>
    [Fact]
    public void Connection_error_appears_above_an_open_page()
    {
        StartAtHome();
        OpenFromHome("News");
        game.Host.Tap(SceneObject.Find<NewsMain>().BannerGrid.Self.Child(0));
        game.Host.RunUntil(static () => SceneObject.Find<WebViewManager>().ViewActive);

        game.Proxy.Fault = new NetworkFault("register_notice_state");
        game.Tap("Dialog/inside/top/Close");
        game.Host.RunUntil(static () => StartupGame.CanTap("Buttons/Retry"), description: "the error dialog can be tapped");

        game.Proxy.Fault = null;
        game.Tap("Buttons/Retry");
        game.WaitForScene("Home");
    }

    [Fact]
    public void One_tap_claims_a_thousand_presents()
    {
        const int CardCount = 10, CoinCount = 990, PresentsPerRequest = 10;
        game.Server.ChangeState(player, static state =>
        {
            IEnumerable<PresentInfo> cards = Enumerable.Range(1, CardCount).Select(static id => CreatePresent(id, "crd_31_0001", ItemKind.Card));
            IEnumerable<PresentInfo> coins = Enumerable.Range(CardCount + 1, CoinCount).Select(static id => CreatePresent(id, ItemIds.Coins));
            state.Presents = [.. cards, .. coins];
            state.LastPresentId = CardCount + CoinCount;
        });
        int oldCoins = player.GetProfile().resource.ageageCoin;
        StartAtHome();
        OpenFromHome("Present");
        Assert.Equal($"1/{(CardCount + CoinCount) / PresentsPerPage}", game.Host.Text("PageCntObj"));
        game.Proxy.RequestedPaths.Clear();

        game.Tap("MasseReceiveButton");
        game.Host.RunUntil(CommonDialog.Instance.IsOpen);
        Assert.Equal(PresentsPerRequest, game.Host.Get("Received/rows").ChildCount);
        TapAll("Buttons/Ok");

        Assert.Empty(game.Server.GetState(player).Presents);
        Assert.Equal(oldCoins + CoinCount, StartupGame.User.Resource.ageageCoin);
        int requests = game.Proxy.RequestedPaths.Count(static path => path == "present/receive");
        Assert.Equal((CardCount + CoinCount) / PresentsPerRequest, requests);

        // The home screen opens once the box is empty. The chapters are updated, because new cards may unlock some.
        game.WaitForScene("Home");
        Assert.Contains("user/register_chapter_state", game.Proxy.RequestedPaths);
    }

    [Fact]
    public void Second_page_receives_the_tapped_present()
    {
        const int PresentCount = PresentsPerPage + 10;
        game.Server.ChangeState(player, static state =>
            state.Presents = [.. Enumerable.Range(1, PresentCount).Select(static id => CreatePresent(id, ItemIds.Coins))]);
        StartAtHome();
        OpenFromHome("Present");

        game.Tap("PageArrowObj/next");
        SceneObject secondRow = game.Host.Get("BannerGrid").Child(1);
        game.Host.Tap(secondRow.FindChild("ButtonReceive"));
        TapAll("Buttons/Ok");

        // The newest presents, which have the highest IDs, are on the first page.
        const int FirstIdOnSecondPage = PresentCount - PresentsPerPage;
        var remainingIds = game.Server.GetState(player).Presents.Select(static present => (int)present.presentId);
        Assert.Equal([FirstIdOnSecondPage - 1], Enumerable.Range(1, PresentCount).Except(remainingIds));
    }

    [Fact]
    public void Presents_over_the_limit_stay_in_the_box_with_a_notice()
    {
        const int Limit = 99, FreeSpace = 3, LargePresent = 150;
        const string UnknownCard = "crd_99_0001";
        game.Server.ChangeState(player, static state =>
        {
            state.Items[ItemIds.TensionUp] = Limit - FreeSpace;
            state.Presents =
            [
                CreatePresent(2, ItemIds.TensionUp), CreatePresent(3, ItemIds.TensionUp, count: LargePresent),
                CreatePresent(1, UnknownCard, ItemKind.Card),
            ];
        });
        StartAtHome();
        OpenFromHome("Present");

        game.Tap("MasseReceiveButton");

        // The single drink fits, so there's room for two more. No dialog lists the card, which isn't in the master data.
        Assert.Equal("テンションドリンク", ReadReceivedPresent());
        Assert.Equal("テンションドリンク×2", ReadReceivedPresent());
        Assert.Contains("もちもの", game.AnswerDialog("Ok"));
        var remaining = game.Server.GetState(player).Presents.Select(static present => (present.itemId, present.count));
        Assert.Equal([(ItemIds.TensionUp, LargePresent - (FreeSpace - 1)), (UnknownCard, 1)], remaining);

        game.Tap("BackButton");
        game.WaitForScene("Home");
    }

    /// <summary>The list reuses its rows, so the icon of the previous present must be removed.</summary>
    [Fact]
    public void Unknown_item_shows_no_icon()
    {
        game.Server.ChangeState(player, static state =>
            state.Presents = [CreatePresent(1, "itm_new"), CreatePresent(2, ItemIds.Stones)]);
        StartAtHome();
        OpenFromHome("Present");
        var rows = SceneObject.Find<PresentBanner>().BannerGrid.Self;

        // The stones are newer, so they are in the first row. Once they are received, the unknown item moves up.
        SceneObject.Find<PresentMain>().OnClickReceive(rows.Child(0));
        game.Host.RunUntil(CommonDialog.Instance.IsOpen);

        Assert.Equal(1, rows.ChildCount);
        Assert.Equal("", rows.Child(0).Get<PresentRow>().Icon.SpriteName);
    }

    [Fact]
    public void Presents_that_expire_show_the_remaining_days()
    {
        // Both values mean that a present doesn't expire.
        const long Never = 0, AlsoNever = long.MaxValue;
        long inOneAndAHalfDays = game.Server.Clock.Now.AddDays(1.5).ToUnixTimeSeconds();
        game.Server.ChangeState(player, state => state.Presents =
        [
            CreatePresent(3, ItemIds.Stones, expireTime: Never),
            CreatePresent(2, ItemIds.Stones, expireTime: inOneAndAHalfDays),
            CreatePresent(1, ItemIds.Stones, expireTime: AlsoNever),
        ]);
        StartAtHome();

        OpenFromHome("Present");

        Assert.Equal("", GetRemainingDays(row: 0));
        Assert.Equal("あと1日", GetRemainingDays(row: 1));
        Assert.Equal("", GetRemainingDays(row: 2));

        static string GetRemainingDays(int row) =>
            SceneObject.Find<PresentBanner>().BannerGrid.Self.Child(row).Get<PresentRow>().Rest.Text;
    }

    [Fact]
    public void Header_stays_disabled_until_the_empty_box_notice_opens()
    {
        StartAtHome();
        OpenFromHome("Present");

        game.Tap("MasseReceiveButton");
        game.AnswerDialog("Ok");

        while (!CommonDialog.Instance.IsOpen())
        {
            Assert.False(StartupGame.CanTap("Stamina/Plus"), "The header's stamina button can be tapped too early.");
            game.Host.RunFrames();
        }

        Assert.Contains("からっぽ", game.AnswerDialog("Ok"));
        game.WaitForScene("Home");
    }

    [Fact]
    public void Rewards_of_cleared_missions_are_claimed_automatically()
    {
        ClearMissionsInAllTabs();
        StartAtHome();
        int oldPresents = game.Server.GetState(player).Presents.Count;
        int clearedMissions = StartupGame.User.MissionInfo.Count(static mission => mission.state == MissionState.Cleared);

        OpenFromHome("MissionPanel");
        int closedDialogs = TapAll("Receive/Ok");

        Assert.Equal(clearedMissions, closedDialogs);
        Assert.Equal(oldPresents + clearedMissions, game.Server.GetState(player).Presents.Count);
        Assert.DoesNotContain(StartupGame.User.MissionInfo, static mission => mission.state == MissionState.Cleared);
        Assert.True(game.Host.Get("RecordList/Grid").Child(0).Get<MissionRow>().Ribbon.Self.Active, "The claimed mission should have a ribbon.");
    }

    [Fact]
    public void Mission_tabs_work_after_the_rewards_are_claimed()
    {
        ClearMissionsInAllTabs();
        StartAtHome();
        OpenFromHome("MissionPanel");
        TapAll("Receive/Ok");

        game.Tap("TabDaily");
        Assert.True(game.Host.Get("TabDaily/Frame").Active, "The daily tab should be selected.");

        game.Tap("TabBeginner");
        Assert.False(game.Host.Get("MissionArrowBase/previous").Active, "The tab should show its first picture again.");
        Assert.True(StartupGame.CanTap("Frame/Buttons/Team"), "The footer should be enabled again.");

        game.Tap("BackButton");
        game.WaitForScene("Home");
    }

    [Fact]
    public void Mission_list_scrolls_until_the_last_row_is_at_the_bottom()
    {
        StartAtHome();
        OpenFromHome("MissionPanel");
        var list = game.Host.Get("RecordList").Get<MissionList>();
        int lastRow = list.Grid.Self.ChildCount - 1;

        list.ScrollTo(lastRow);

        float viewBottom = list.View.Self.Position.Y - (list.View.Area.Height / 2);
        float lastRowCenter = list.Grid.Self.Position.Y - (lastRow * list.Grid.CellHeight);
        Assert.Equal(lastRowCenter - (list.Grid.CellHeight / 2), viewBottom, tolerance: 1f);
    }

    [Fact]
    public void Missions_open_at_the_picture_with_a_cleared_mission()
    {
        const string DailyLogin = "mis_1_0001";
        // This clears a beginner mission, so the daily tab opens after the beginner tab.
        game.Server.ChangeState(player, static state => state.Done[MissionCondition.Lessons] = 1);
        StartAtHome();
        // Each picture has nine missions, so the tenth daily mission adds a second picture. The login is the last one.
        var missions = WebMasterData.Instance.Master.masterMission;
        missions.Find(static row => row.id == DailyLogin)!.display_order = 0;
        missions.Add(new() { id = "tenth", mission_type = MissionType.Daily, display_order = 1, name = "", description = "", item_id = ItemIds.Stones });

        OpenFromHome("MissionPanel");
        Assert.Equal(2, TapAll("Receive/Ok"));

        Assert.True(game.Host.Get("MissionArrowBase/previous").IsShown, "The second picture should be open.");
        // This is the sound for moving from one picture to the next.
        Assert.DoesNotContain("SE_NEXT", game.Host.PlayedClips);
    }

    [Fact]
    public void Expired_daily_missions_are_not_shown_as_received()
    {
        StartAtHome();
        Assert.Contains(StartupGame.User.MissionInfo, static mission => mission.state == MissionState.Cleared);

        game.Server.Clock.Now += TimeSpan.FromDays(1);
        OpenFromHome("MissionPanel");

        Assert.Equal(0, TapAll("Receive/Ok"));
        game.Tap("BackButton");
    }

    [Fact]
    public void Player_without_beginner_missions_sees_promotions_instead_of_missions()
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
    }

    [Fact]
    public void Player_can_skip_promotions_for_the_rest_of_the_day()
    {
        StartAtHome();
        Bars.Close();
        NullScene.MoveNextRootScene("Advertise");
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
        int oldStamina = StartupGame.User.Resource.stamina;
        Device.Ads = new InstantAds();
        bool failsToConnect = lostMessage != "none";
        if (failsToConnect)
            game.Proxy.Fault = new NetworkFault("recover_stamina", ReachesServer: lostMessage == "response");

        SceneObject.Find<AdsManager>().ShowStaminaAd();
        game.AnswerDialog("Yes");
        game.Host.RunUntil(static () => UserPrefs.Instance.UnacquiredReward.AdsCode != "", description: "the pending reward is saved");
        if (failsToConnect)
            game.Host.RunUntil(CommonDialog.Instance.IsOpen, description: "the connection error is shown");
        string code = UserPrefs.Instance.UnacquiredReward.AdsCode;

        game.Proxy.Fault = null;
        game.Restart();
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");
        Assert.Equal(code, UserPrefs.Instance.UnacquiredReward.AdsCode);

        // The first dialog announces the pending reward.
        game.AnswerDialog("Ok");
        Assert.Contains("スタミナ", game.AnswerDialog("Ok"));
        Assert.Equal("", UserPrefs.Instance.UnacquiredReward.AdsCode);
        Assert.Equal(oldStamina + StartupGame.User.StaminaMax / 2, StartupGame.User.Resource.stamina);
    }

    /// <summary>
    /// The "Retry" button sends the same request again, but closing the dialog sends a new one. The player must not get
    /// a second reward for the new request.
    /// </summary>
    [Fact]
    public void Closing_the_error_after_an_ad_retries_and_gives_one_reward()
    {
        StartAtHome();
        int oldStamina = StartupGame.User.Resource.stamina;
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
        Assert.Equal(oldStamina + StartupGame.User.StaminaMax / 2, StartupGame.User.Resource.stamina);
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

    void ClearMissionsInAllTabs() => game.Server.ChangeState(player, static state =>
    {
        foreach (var condition in (MissionCondition[])[MissionCondition.Lessons, MissionCondition.SkillsUsed])
        {
            state.Done[condition] = 10;
            state.DoneToday[condition] = 10;
        }

        // This clears the first mission in the records tab.
        state.Done[MissionCondition.StagesCleared] = 30;
    });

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

    /// <summary>Opens a screen as the home screen does, not as part of the screens after the title.</summary>
    void OpenFromHome(string scene)
    {
        NewsMain.FromTitle = false;
        MissionPanelMain.FromTitle = false;
        NullScene.MoveNextScene(scene);
        game.WaitForScene(scene);
    }
}
