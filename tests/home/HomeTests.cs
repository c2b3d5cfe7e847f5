using kxpackage;

namespace Velmira.Tests.Home;

public class HomeTests
{
    /// <summary>Age of the home screen's data, in seconds, at which the screen refreshes it.</summary>
    const float OutdatedHomeSeconds = 301;

    [Fact]
    public void Leader_greets_once_after_login_and_once_per_time_of_day()
    {
        using var game = new HomeGame(hour: 10);
        Assert.Contains(game.Speech, GetLines(HomeCharaDeck.SerifTypeT.Login));
        Revisit(hour: 15);
        Assert.Contains(game.Speech, GetLines(HomeCharaDeck.SerifTypeT.SnackTime));
        Revisit(hour: 15);
        Assert.Equal("", game.Speech);
        Revisit(hour: 18);
        Assert.Contains(game.Speech, GetLines(HomeCharaDeck.SerifTypeT.GoodEvening));

        // If the saved list of greetings already shown today is corrupted, all of them become available again.
        Prefs.Set("HomeDailySerif", "2027@");
        Revisit(hour: 19);
        Assert.Contains(game.Speech, GetLines(HomeCharaDeck.SerifTypeT.GoodEvening));

        void Revisit(int hour)
        {
            DateTimeHelper.RegisterServerTime(new DateTimeOffset(2027, 1, 5, hour, 30, 0, TimeSpan.FromHours(9)).ToUnixTimeSeconds());
            NullScene.MoveNextRootScene("Menu");
            game.WaitForScene("Menu");
            NullScene.MoveNextRootScene("Home");
            game.WaitForScene("Home");
            game.Host.RunFrames();
        }
    }

    [Fact]
    public void Leaving_during_the_fade_in_postpones_greeting_and_reward()
    {
        using var game = new HomeGame();
        game.Open("Menu");
        DateTimeHelper.RegisterServerTime(game.Now.AddHours(6).ToUnixTimeSeconds());
        AddPendingReward();
        NullScene.MoveNextRootScene("Home");
        game.Host.RunUntil(() => Scenes.Active == "Home" && HomeGame.CanTap("Footer/Frame/Buttons/Team"));
        game.Host.Tap("Footer/Frame/Buttons/Team");
        game.WaitForScene("CharaMenu");
        game.Host.RunFrames(30);
        Assert.False(CommonDialog.Instance.IsOpen());

        game.Tap("Footer/Frame/Buttons/Home");
        game.WaitForScene("Home");
        game.Host.RunFrames();
        Assert.Contains(game.Speech, GetLines(HomeCharaDeck.SerifTypeT.SnackTime));
        Assert.StartsWith("うけとっていない", game.AnswerDialog("Ok"));
    }

    [Fact]
    public void Tapped_idol_repeats_the_same_line_with_its_voice()
    {
        using var game = new HomeGame();
        game.Host.RunUntil(() => game.Speech == "");
        var idol = SceneObject.Find<HomeData>().CharaDeck[1];
        int previousClips = game.Host.PlayedClips.Count;
        game.Host.Tap("CharaDeck/Left/Touch");
        string line = game.Speech;
        Assert.Contains(line, GetLines(HomeCharaDeck.SerifTypeT.Normal, slot: 1));
        Assert.Equal(idol.Name, game.Host.Text("CharaSerif/Speaker/Name"));
        Assert.Equal([idol.Voice!.Name], game.Host.PlayedClips.Skip(previousClips));

        game.Host.RunFrames(60);
        game.Host.Tap("CharaDeck/Left/Touch");
        game.Host.RunFrames(280);
        Assert.Equal(line, game.Speech);
        game.Host.RunFrames(60);
        Assert.Equal("", game.Speech);
    }

    [Fact]
    public void Solo_view_supports_flicks_and_zoom()
    {
        using var game = new HomeGame();
        // The team view ignores flicks.
        game.Flick(-300, 0.6f);
        Assert.Equal(0, game.GetCenterSlot());

        game.Tap("ViewObj/ViewSolo");
        game.Host.RunFrames(30);
        game.Tap("SlideArrowObj/SlideLeft");
        game.Host.RunFrames(30);
        Assert.Equal(2, game.GetCenterSlot());
        game.Flick(-300, 0.6f);
        Assert.Equal(1, game.GetCenterSlot());
        // Flicks that start on the buttons or are too quick are ignored.
        game.Flick(-300, 0.25f);
        game.Flick(-300, 0.6f, frames: 4);
        Assert.Equal(1, game.GetCenterSlot());

        game.Tap("ZoomObj/ZoomIn");
        game.Host.RunFrames(30);
        foreach (string hiddenButton in new[]
        {
            "MenuRoot/Menu", "ButtonRoot/Gallery", "BannerRoot/Banner", "Footer/Frame/Buttons/Team", "ViewObj/ViewTeam",
        })
            Assert.False(HomeGame.CanTap(hiddenButton), hiddenButton);
        game.Flick(300, 0.2f);
        Assert.Equal(2, game.GetCenterSlot());

        // The controls disappear after a while, and a tap brings them back.
        game.Host.RunFrames(180);
        Assert.False(HomeGame.CanTap("ZoomObj/ZoomOut"), "The controls should be hidden.");
        game.Host.TapAt(new(20, 20));
        game.Tap("ZoomObj/ZoomOut");
        game.Host.RunFrames(30);

        game.Tap("ViewObj/ViewTeam");
        game.Host.RunFrames(30);
        Assert.Equal(0, game.GetCenterSlot());
        game.Tap("MenuRoot/Menu");
        game.WaitForScene("Menu");
    }

    [Fact]
    public void Team_of_one_ignores_flicks()
    {
        using var game = new HomeGame(state => state.Teams.ForEach(team => team.memberUids = [team.memberUids[0], 0, 0]));
        game.Tap("ViewObj/ViewSolo");
        game.Host.RunFrames(30);
        Assert.False(game.Host.Get("SlideArrowObj").IsShown);
        game.Flick(-300, 0.6f);
        Assert.Equal(0, game.GetCenterSlot());
    }

    [Fact]
    public void Event_banners_rotate_and_open_their_events()
    {
        using var game = new HomeGame();
        var events = SceneObject.Find<HomeData>().Event;
        Assert.True(events.Count > 1);
        Assert.Equal(events.OrderByDescending(row => row.display_order), events);
        var carousel = SceneObject.Find<HomeEvent>();
        Assert.Same(events[0], carousel.GetDspEventData());
        game.Host.RunFrames((int)(60 * 4.9f));
        Assert.Same(events[1], carousel.GetDspEventData());

        var previousBanner = carousel.Banner.Texture;
        game.Tap("BannerRoot/Next");
        game.Host.RunFrames(15);
        // A second tap must not start the fade-out again.
        game.Host.Tap("BannerRoot/Next");
        game.Host.RunFrames();
        Assert.InRange(carousel.Banner.Alpha, 0, 0.5f);
        game.Host.RunUntil(() => carousel.Banner.Alpha == 0);
        // Switch again while neither banner is visible.
        carousel.ChangeNextBanner();
        game.Host.RunFrames(2);
        Assert.NotSame(previousBanner, carousel.Banner.Texture);
        string eventId = carousel.GetDspEventData().id;
        Assert.Equal(events[2 % events.Count].id, eventId);
        Assert.Single(game.Host.PlayedClips, "VO_EX_007");

        game.Tap("BannerRoot/Banner");
        game.WaitForScene("StorySelect");
        Assert.True(StoryMain.FromHomeEvent);
        Assert.Equal(eventId, StoryMain.FromHomeEventId);
    }

    [Fact]
    public void Tapping_an_ended_event_returns_to_the_title()
    {
        using var game = new HomeGame();
        DateTimeHelper.RegisterServerTime(game.Now.AddDays(29.9).ToUnixTimeSeconds());
        SceneObject.Find<HomeEvent>().GetDspEventData().end_at = "2027-01-06 00:00:00";
        game.Tap("BannerRoot/Banner");
        Assert.Contains("イベントはおわりました", game.AnswerDialog("Ok"));
        game.WaitForScene("Title");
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
    public void Buttons_open_their_screens_once(string button, string scene)
    {
        using var game = new HomeGame();
        // The screens after the title set these flags. The home screen has to reset them.
        NewsMain.FromTitle = true;
        MissionPanelMain.FromTitle = true;
        game.Tap(button);
        // A second tap must not open another screen.
        game.Host.RunFrames(3);
        game.Host.TapAt(new(Screen.Width - 50, Screen.Height - 150));
        game.WaitForScene(scene);
        Assert.False(scene == "News" && NewsMain.FromTitle, "The news would open the mission screen next.");
        Assert.False(scene == "MissionPanel" && MissionPanelMain.FromTitle, "The mission screen would open the promotions next.");
        // News and promotions have no footer. The mission screen enables it after all rewards have been received.
        if (scene is "News" or "Advertise" or "MissionPanel")
            return;
        game.Tap("Frame/Buttons/Team");
        game.WaitForScene("CharaMenu");
    }

    [Fact]
    public void Failed_refresh_can_be_retried_on_another_screen()
    {
        using var game = new HomeGame();
        HomeGame.User.PresentCount = -1;
        HomeGame.User.FriendReceiveCount = -1;
        game.Proxy.Fault = new("user/home");
        game.Host.HoldResponses = true;
        game.Tap("MenuRoot/Menu");
        UserPrefs.Instance.RefreshHome();
        game.WaitForScene("Menu");
        game.Host.HoldResponses = false;
        game.Host.RunUntil(() => HomeGame.CanTap("Buttons/Retry"));
        game.Proxy.Fault = null;
        game.Proxy.RequestedPaths.Clear();
        game.Tap("Buttons/Retry");
        game.Host.RunUntil(() => UserPrefs.Instance.UserHomeCallbackOk);
        game.Host.RunFrames(10);
        Assert.Equal(["user/home"], game.Proxy.RequestedPaths);
        Assert.True(HomeGame.User.PresentCount >= 0);
        Assert.True(HomeGame.User.FriendReceiveCount >= 0);
    }

    [Fact]
    public void Pending_reward_is_announced_after_the_error_dialog()
    {
        using var game = OpenWithFailedRefresh();
        game.AnswerDialog("Retry");
        game.Host.RunUntil(() => UserPrefs.Instance.UserHomeCallbackOk);
        Assert.StartsWith("うけとっていない", game.AnswerDialog("Ok"));
    }

    [Fact]
    public void Pending_reward_is_not_announced_after_returning_to_the_title()
    {
        using var game = OpenWithFailedRefresh();
        game.AnswerDialog("GoTitle");
        game.WaitForScene("CoLogo");
        Assert.False(CommonDialog.Instance.IsOpen());
    }

    [Fact]
    public void Leaving_the_home_screen_sends_no_refresh()
    {
        using var game = new HomeGame();
        game.Tap("MenuRoot/Gift");
        UserPrefs.Instance.WebAPIUserHomeCallAfterTime = OutdatedHomeSeconds;
        game.Proxy.RequestedPaths.Clear();
        game.WaitForScene("Present");
        Assert.Equal(["present/get_list"], game.Proxy.RequestedPaths);
    }

    [Fact]
    public void Home_screen_opens_without_a_login()
    {
        using var host = new TestHost("Home");
        host.RunFrames(60);
        Assert.False(host.Get("CharaDeck").IsShown);
        Assert.False(host.Get("News/Count").IsShown);
    }

    [Fact]
    public void Idle_home_screen_allocates_no_memory()
    {
        using var game = new HomeGame();
        const int HalfMinute = 60 * 30;
        // Wait until all banners and animations have run once.
        game.Host.RunFrames(HalfMinute);
        long allocatedBefore = GC.GetAllocatedBytesForCurrentThread();
        game.Host.RunFrames(HalfMinute);
        long allocatedBytes = GC.GetAllocatedBytesForCurrentThread() - allocatedBefore;
        // One byte per frame, on average, is acceptable.
        Assert.InRange(allocatedBytes, 0, HalfMinute);
    }

    /// <summary>Opens the home screen with a pending video ad reward while the server can't be reached.</summary>
    static HomeGame OpenWithFailedRefresh()
    {
        var game = new HomeGame();
        game.Open("Menu");
        AddPendingReward();
        UserPrefs.Instance.WebAPIUserHomeCallAfterTime = OutdatedHomeSeconds;
        game.Proxy.Fault = new("user/home");
        game.Open("Home");
        game.Host.RunFrames(60);
        game.Proxy.Fault = null;
        return game;
    }

    static void AddPendingReward()
    {
        var reward = UserPrefs.Instance.UnacquiredReward;
        reward.RewardType = AdvertiseRewardData.RewardTypes.Stamina;
        reward.AdsCode = "a1";
    }

    /// <summary>Returns the lines of an idol in the team, by default the leader.</summary>
    static IEnumerable<string> GetLines(HomeCharaDeck.SerifTypeT type, int slot = 0) =>
        SceneObject.Find<HomeData>().CharaDeck[slot].Serif.Where(serif => serif.Type == (int)type).Select(serif => serif.Serif);
}
