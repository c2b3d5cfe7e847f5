using kxpackage;

namespace Velmira.Tests.Home;

/// <summary>The home screen, by touch.</summary>
public class HomeTests
{
    [Fact]
    public void The_leader_greets_once_after_the_start_and_once_at_each_time_of_day()
    {
        using var game = new HomeGame(hour: 10);
        Assert.Contains(game.Speech, Lines(HomeCharaDeck.SerifTypeT.Login));
        ComeBack(hour: 15);
        Assert.Contains(game.Speech, Lines(HomeCharaDeck.SerifTypeT.Oyatsu));
        ComeBack(hour: 15);
        Assert.Equal("", game.Speech);
        ComeBack(hour: 18);
        Assert.Contains(game.Speech, Lines(HomeCharaDeck.SerifTypeT.GoodEvening));

        Prefs.Set("HomeDailySerif", "2027@");
        ComeBack(hour: 19);
        Assert.Contains(game.Speech, Lines(HomeCharaDeck.SerifTypeT.GoodEvening));

        void ComeBack(int hour)
        {
            DateTimeHelper.RegisterServerTime(new DateTimeOffset(2027, 1, 5, hour, 30, 0, TimeSpan.FromHours(9)).ToUnixTimeSeconds());
            NullScene.MoveNextRootScene("Menu");
            game.See("Menu");
            NullScene.MoveNextRootScene("Home");
            game.See("Home");
            game.Host.Frames();
        }
    }

    [Fact]
    public void Who_leaves_while_home_still_appears_finds_greeting_and_reward_at_the_next_visit()
    {
        using var game = new HomeGame();
        game.Open("Menu");
        DateTimeHelper.RegisterServerTime(game.Now.AddHours(6).ToUnixTimeSeconds());
        var reward = UserPrefs.Instance.UnacquiredReward;
        (reward.RewardType, reward.AdsCode) = (AdvertiseRewardData.RewardTypes.Stamina, "a1");
        NullScene.MoveNextRootScene("Home");
        game.Host.Until(() => Scenes.Active == "Home" && HomeGame.CanTap("Footer/Frame/Buttons/Team"));
        game.Host.Tap("Footer/Frame/Buttons/Team");
        game.See("CharaMenu");
        game.Host.Frames(30);
        Assert.False(CommonDialog.Instance.IsOpen());

        game.Tap("Footer/Frame/Buttons/Home");
        game.See("Home");
        game.Host.Frames();
        Assert.Contains(game.Speech, Lines(HomeCharaDeck.SerifTypeT.Oyatsu));
        Assert.StartsWith("うけとっていない", game.Answer("Ok"));
    }

    [Fact]
    public void An_idol_answers_each_tap_at_once_with_the_same_line_and_her_voice()
    {
        using var game = new HomeGame();
        game.Host.Until(() => game.Speech == "");
        var idol = SceneObject.Find<HomeData>().CharaDeck[1];
        int heard = game.Host.Played.Count;
        game.Host.Tap("CharaDeck/Left/Touch");
        string line = game.Speech;
        Assert.Contains(line, idol.Serif.Where(serif => serif.Type == 1).Select(serif => serif.Serif));
        Assert.Equal(idol.Name, game.Host.Text("CharaSerif/Speaker/Name"));
        Assert.Equal([idol.Voice!.Name], game.Host.Played.Skip(heard));

        game.Host.Frames(60);
        game.Host.Tap("CharaDeck/Left/Touch");
        game.Host.Frames(280);
        Assert.Equal(line, game.Speech);
        game.Host.Frames(60);
        Assert.Equal("", game.Speech);
    }

    [Fact]
    public void The_player_goes_from_idol_to_idol_and_nearer()
    {
        using var game = new HomeGame();
        game.Flick(-300, 0.6f);
        Assert.Equal(0, game.Middle());

        game.Tap("ViewObj/ViewSolo");
        game.Host.Frames(30);
        game.Tap("SlideArrowObj/SlideLeft");
        game.Host.Frames(30);
        Assert.Equal(2, game.Middle());
        game.Flick(-300, 0.6f);
        Assert.Equal(1, game.Middle());
        game.Flick(-300, 0.25f);
        game.Flick(-300, 0.6f, frames: 4);
        Assert.Equal(1, game.Middle());

        game.Tap("ZoomObj/ZoomIn");
        game.Host.Frames(30);
        foreach (string hidden in new[] { "MenuRoot/Menu", "ButtonRoot/Gallery", "BannerRoot/Banner", "Footer/Frame/Buttons/Team", "ViewObj/ViewTeam" })
            Assert.False(HomeGame.CanTap(hidden), hidden);
        game.Flick(300, 0.2f);
        Assert.Equal(2, game.Middle());
        game.Host.Frames(180);
        Assert.False(HomeGame.CanTap("ZoomObj/ZoomOut"), "The controls leave the idol alone.");
        game.Host.TapAt(new(20, 20));
        game.Tap("ZoomObj/ZoomOut");
        game.Host.Frames(30);
        game.Tap("ViewObj/ViewTeam");
        game.Host.Frames(30);
        Assert.Equal(0, game.Middle());
        game.Tap("MenuRoot/Menu");
        game.See("Menu");
    }

    [Fact]
    public void One_idol_alone_has_nobody_beside_her()
    {
        using var game = new HomeGame(state => state.Teams.ForEach(team => team.memberUids = [team.memberUids[0], 0, 0]));
        game.Tap("ViewObj/ViewSolo");
        game.Host.Frames(30);
        Assert.False(game.Host.Get("SlideArrowObj").Shown);
        game.Flick(-300, 0.6f);
        Assert.Equal(0, game.Middle());
    }

    [Fact]
    public void Banners_take_turns_and_lead_to_their_events()
    {
        using var game = new HomeGame();
        var events = SceneObject.Find<HomeData>().Event;
        Assert.True(events.Count > 1);
        Assert.Equal(events.OrderByDescending(entry => entry.display_order), events);
        var carousel = SceneObject.Find<HomeEvent>();
        Assert.Same(events[0], carousel.GetDspEventData());
        game.Host.Frames((int)(60 * 4.9f));
        Assert.Same(events[1], carousel.GetDspEventData());
        var last = carousel.Banner.Texture;
        game.Tap("BannerRoot/Next");
        game.Host.Until(() => carousel.Banner.Alpha == 0);
        // A second tap right between two banners.
        carousel.ChangeNextBanner();
        game.Host.Frames(2);
        Assert.NotSame(last, carousel.Banner.Texture);
        string shown = carousel.GetDspEventData().id;
        Assert.Equal(events[2 % events.Count].id, shown);
        Assert.Single(game.Host.Played, "VO_EX_007");

        game.Tap("BannerRoot/Banner");
        game.See("StorySelect");
        Assert.Equal((true, shown), (StoryMain.FromHomeEvent, StoryMain.FromHomeEventId));
    }

    [Fact]
    public void An_event_that_ended_meanwhile_leads_to_the_title()
    {
        using var game = new HomeGame();
        DateTimeHelper.RegisterServerTime(game.Now.AddDays(29.9).ToUnixTimeSeconds());
        SceneObject.Find<HomeEvent>().GetDspEventData().end_at = "2027-01-06 00:00:00";
        game.Tap("BannerRoot/Banner");
        Assert.Contains("イベントはおわりました", game.Answer("Ok"));
        game.See("Title");
    }

    [Theory]
    [InlineData("MenuRoot/News", "News")]
    [InlineData("MenuRoot/Gift", "Present")]
    [InlineData("MenuRoot/Mission", "MissionPanel")]
    [InlineData("MenuRoot/FriendRequest", "FriendSelect")]
    [InlineData("MenuRoot/Vote", "Vote")]
    [InlineData("MenuRoot/Scenario", "ScenarioSelect")]
    [InlineData("ButtonRoot/Gallery", "Gallery")]
    [InlineData("ButtonRoot/SoundCollection", "SoundCollection")]
    [InlineData("ButtonRoot/Tower", "TowerMain")]
    [InlineData("ButtonRoot/Advertise", "Advertise")]
    public void Every_button_leads_to_its_screen_once(string button, string scene)
    {
        using var game = new HomeGame();
        // The first visit after the title goes on from there.
        NewsMain.FromTitle = MissionPanelMain.FromTitle = true;
        game.Tap(button);
        game.Host.Frames(3);
        game.Host.TapAt(new(Screen.Width - 50, Screen.Height - 150));
        game.See(scene);
        Assert.False(scene == "News" ? NewsMain.FromTitle : scene == "MissionPanel" && MissionPanelMain.FromTitle, "The way back would lead on as after the title.");
        // The first two have no tabs; those of the missions wait until all rewards are received.
        if (scene is "News" or "Advertise" or "MissionPanel")
            return;
        game.Tap("Frame/Buttons/Team");
        game.See("CharaMenu");
    }

    [Fact]
    public void A_refresh_that_fails_is_asked_for_again_on_whatever_screen_the_player_is()
    {
        using var game = new HomeGame();
        HomeGame.User.PresentCount = HomeGame.User.FriendReceiveCount = -1;
        game.Wire.Fault = new("user/home");
        game.Host.HoldAnswers = true;
        game.Tap("MenuRoot/Menu");
        UserPrefs.Instance.RefreshHome();
        game.See("Menu");
        game.Host.HoldAnswers = false;
        game.Host.Until(() => HomeGame.CanTap("Buttons/Retry"));
        game.Wire.Fault = null;
        game.Wire.RequestedPaths.Clear();
        game.Tap("Buttons/Retry");
        game.Host.Until(() => UserPrefs.Instance.UserHomeCallbackOk);
        game.Host.Frames(10);
        Assert.Equal(["user/home"], game.Wire.RequestedPaths);
        Assert.True(HomeGame.User.PresentCount >= 0 && HomeGame.User.FriendReceiveCount >= 0);
    }

    [Fact]
    public void A_waiting_reward_is_told_after_a_failure_and_not_in_its_place()
    {
        using var game = FailToRefresh();
        game.Answer("Retry");
        game.Host.Until(() => UserPrefs.Instance.UserHomeCallbackOk);
        Assert.StartsWith("うけとっていない", game.Answer("Ok"));
    }

    [Fact]
    public void A_waiting_reward_does_not_follow_a_player_who_goes_back_to_the_title()
    {
        using var game = FailToRefresh();
        game.Answer("GoTitle");
        game.See("CoLogo");
        Assert.False(CommonDialog.Instance.IsOpen());
    }

    [Fact]
    public void Nothing_is_refreshed_on_the_way_to_a_screen_that_asks_the_server_itself()
    {
        using var game = new HomeGame();
        game.Tap("MenuRoot/Gift");
        UserPrefs.Instance.WebAPIUserHomeCallAfterTime = 301;
        game.Wire.RequestedPaths.Clear();
        game.See("Present");
        Assert.Equal(["present/get_list"], game.Wire.RequestedPaths);
    }

    [Fact]
    public void Without_a_login_the_screen_opens_all_the_same()
    {
        using var host = new TestHost("Home");
        host.Frames(60);
        Assert.False(host.Get("CharaDeck").Shown);
        Assert.False(host.Get("News/Count").Shown);
    }

    [Fact]
    public void At_rest_nothing_is_allocated()
    {
        using var game = new HomeGame();
        // All banners and hops have come once.
        game.Host.Frames(60 * 30);
        long before = GC.GetAllocatedBytesForCurrentThread();
        game.Host.Frames(60 * 30);
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 60 * 30);
    }

    /// <summary>Home has just come into sight with a film's reward to tell of, and the server does not answer.</summary>
    static HomeGame FailToRefresh()
    {
        var game = new HomeGame();
        game.Open("Menu");
        var reward = UserPrefs.Instance.UnacquiredReward;
        (reward.RewardType, reward.AdsCode) = (AdvertiseRewardData.RewardTypes.Stamina, "a1");
        UserPrefs.Instance.WebAPIUserHomeCallAfterTime = 301;
        game.Wire.Fault = new("user/home");
        game.Open("Home");
        game.Host.Frames(60);
        game.Wire.Fault = null;
        return game;
    }

    static IEnumerable<string> Lines(HomeCharaDeck.SerifTypeT type) =>
        SceneObject.Find<HomeData>().CharaDeck[0].Serif.Where(serif => serif.Type == (int)type).Select(serif => serif.Serif);
}
