using System.Numerics;
using kxpackage;
using Velmira.Server;
using static Velmira.HomeCharaDeck;

namespace Velmira.Tests.Home;

public class HomeTests
{
    /// <summary>Age of the home screen's data, in seconds, at which the screen refreshes it.</summary>
    const float OutdatedHomeSeconds = 301;

    // Start of a flick, as a fraction of the screen height from the bottom.
    const float MiddleHeight = 0.6f, ButtonHeight = 0.25f;

    // Length and direction of a flick, in pixels
    const float ToTheLeft = -300, ToTheRight = 300;

    // Slots of the main team
    const int Leader = 0, LeftIdol = 1, RightIdol = 2;

    const int OneSecond = 60;

    [Fact]
    public void Leader_greets_after_login_and_once_per_time_of_day()
    {
        using var game = new HomeGame(hour: 10);
        Assert.Contains(game.Speech, GetLines(Leader, SerifTypeT.Login));

        ReturnAt(game, hour: 15);
        Assert.Contains(game.Speech, GetLines(Leader, SerifTypeT.SnackTime));

        ReturnAt(game, hour: 15);
        Assert.Equal("", game.Speech);

        ReturnAt(game, hour: 18);
        Assert.Contains(game.Speech, GetLines(Leader, SerifTypeT.GoodEvening));
    }

    [Fact]
    public void Greetings_are_repeated_if_the_list_of_shown_greetings_is_corrupted()
    {
        using var game = new HomeGame(hour: 10);
        ReturnAt(game, hour: 18);
        Assert.Contains(game.Speech, GetLines(Leader, SerifTypeT.GoodEvening));
        Prefs.Set("HomeDailySerif", "2027@");

        ReturnAt(game, hour: 19);

        Assert.Contains(game.Speech, GetLines(Leader, SerifTypeT.GoodEvening));
    }

    [Fact]
    public void Leaving_during_the_fade_in_postpones_greeting_and_reward()
    {
        using var game = new HomeGame();
        game.Open("Menu");
        // The home screen now has a new greeting and a reward to show.
        SetGameTime(hour: 15);
        AddPendingReward();

        // The footer already works during the fade-in.
        NullScene.MoveNextRootScene("Home");
        game.Host.RunUntil(() => Scenes.Active == "Home" && HomeGame.CanTap("Footer/Frame/Buttons/Team"));
        game.Host.Tap("Footer/Frame/Buttons/Team");
        game.WaitForScene("CharaMenu");
        game.Host.RunFrames(OneSecond);
        Assert.False(CommonDialog.Instance.IsOpen());

        game.Tap("Footer/Frame/Buttons/Home");
        game.WaitForScene("Home");
        game.Host.RunFrames();
        Assert.Contains(game.Speech, GetLines(Leader, SerifTypeT.SnackTime));
        AssertRewardNoticeAppears(game);
    }

    [Fact]
    public void Tapped_idol_says_a_line_with_its_voice()
    {
        using var game = new HomeGame();
        game.Host.RunUntil(() => game.Speech == "");
        var idol = SceneObject.Find<HomeData>().CharaDeck[LeftIdol];
        game.Host.PlayedClips.Clear();

        game.Host.Tap("CharaDeck/Left/Touch");

        Assert.Contains(game.Speech, GetLines(LeftIdol, SerifTypeT.Normal));
        Assert.Equal(idol.Name, game.Host.Text("CharaSerif/Speaker/Name"));
        Assert.Equal([idol.Voice!.Name], game.Host.PlayedClips);
    }

    [Fact]
    public void Second_tap_on_an_idol_shows_the_same_line_for_another_five_seconds()
    {
        using var game = new HomeGame();
        game.Host.RunUntil(() => game.Speech == "");
        game.Host.Tap("CharaDeck/Left/Touch");
        string line = game.Speech;
        game.Host.RunFrames(OneSecond);

        game.Host.Tap("CharaDeck/Left/Touch");

        game.Host.RunFrames((int)(4.5f * OneSecond));
        Assert.Equal(line, game.Speech);
        game.Host.RunFrames(OneSecond);
        Assert.Equal("", game.Speech);
    }

    [Fact]
    public void Team_view_ignores_flicks()
    {
        using var game = new HomeGame();

        game.Flick(ToTheLeft, MiddleHeight);

        Assert.Equal(Leader, game.GetCenterSlot());
    }

    [Fact]
    public void Solo_view_changes_the_idol_with_arrows_and_flicks()
    {
        using var game = OpenSoloView();

        // The idols move in a circle, so a step to the left centers the idol on the right.
        TapAndWait(game, "SlideArrowObj/SlideLeft");
        Assert.Equal(RightIdol, game.GetCenterSlot());
        game.Flick(ToTheLeft, MiddleHeight);
        Assert.Equal(LeftIdol, game.GetCenterSlot());

        game.Flick(ToTheRight, MiddleHeight);
        Assert.Equal(RightIdol, game.GetCenterSlot());
    }

    [Fact]
    public void Solo_view_ignores_flicks_that_are_too_quick_or_start_on_the_buttons()
    {
        using var game = OpenSoloView();

        // An ignored flick must not take effect at the next touch either.
        game.Flick(ToTheLeft, ButtonHeight);
        game.Flick(ToTheLeft, MiddleHeight, frames: 4);

        Assert.Equal(Leader, game.GetCenterSlot());
    }

    [Fact]
    public void Team_view_centers_the_leader_again()
    {
        using var game = OpenSoloView();
        game.Flick(ToTheLeft, MiddleHeight);
        Assert.NotEqual(Leader, game.GetCenterSlot());

        TapAndWait(game, "ViewObj/ViewTeam");

        Assert.Equal(Leader, game.GetCenterSlot());
    }

    [Fact]
    public void Zoomed_view_hides_the_buttons_and_accepts_flicks_in_their_place()
    {
        using var game = OpenSoloView();

        TapAndWait(game, "ZoomObj/ZoomIn");

        string[] hiddenButtons = ["MenuRoot/Menu", "ButtonRoot/Gallery", "BannerRoot/Banner", "Footer/Frame/Buttons/Team", "ViewObj/ViewTeam"];
        Assert.DoesNotContain(hiddenButtons, HomeGame.CanTap);
        game.Flick(ToTheRight, ButtonHeight);
        Assert.Equal(LeftIdol, game.GetCenterSlot());
    }

    [Fact]
    public void Buttons_return_after_the_zoomed_view()
    {
        using var game = OpenSoloView();
        TapAndWait(game, "ZoomObj/ZoomIn");

        TapAndWait(game, "ZoomObj/ZoomOut");

        TapAndWait(game, "ViewObj/ViewTeam");
        game.Tap("MenuRoot/Menu");
        game.WaitForScene("Menu");
    }

    [Fact]
    public void Zoom_button_disappears_after_a_while_and_a_tap_brings_it_back()
    {
        using var game = OpenSoloView();
        TapAndWait(game, "ZoomObj/ZoomIn");

        game.Host.RunFrames(4 * OneSecond);
        Assert.False(HomeGame.CanTap("ZoomObj/ZoomOut"));

        Vector2 corner = new(20, 20);
        game.Host.TapAt(corner);
        Assert.True(HomeGame.CanTap("ZoomObj/ZoomOut"));
    }

    [Fact]
    public void Team_of_one_has_no_arrows_and_ignores_flicks()
    {
        using var game = OpenSoloView(static state => state.Teams.ForEach(static team => team.memberUids = [team.memberUids[Leader], 0, 0]));

        Assert.False(game.Host.Get("SlideArrowObj").IsShown);
        game.Flick(ToTheLeft, MiddleHeight);
        Assert.Equal(Leader, game.GetCenterSlot());
    }

    [Fact]
    public void Event_banners_are_sorted_and_change_every_five_seconds()
    {
        using var game = new HomeGame();
        var events = SceneObject.Find<HomeData>().Event;
        var carousel = SceneObject.Find<HomeEvent>();
        Assert.True(events.Count > 1);

        Assert.Equal(events.OrderByDescending(static row => row.display_order), events);
        Assert.Same(events[0], carousel.GetDspEventData());
        game.Host.RunFrames(5 * OneSecond);
        Assert.Same(events[1], carousel.GetDspEventData());
    }

    [Fact]
    public void Voice_line_about_events_is_played_only_on_the_first_visit()
    {
        const string EventLine = "VO_EX_007";
        using var game = new HomeGame();
        Assert.Single(game.Host.PlayedClips, EventLine);

        game.Open("Menu");
        game.Open("Home");

        Assert.Single(game.Host.PlayedClips, EventLine);
    }

    [Fact]
    public void Several_quick_taps_show_the_next_event_banner_only_once()
    {
        using var game = new HomeGame();
        var events = SceneObject.Find<HomeData>().Event;
        var carousel = SceneObject.Find<HomeEvent>();
        game.Host.RunUntil(() => carousel.Banner.Alpha == 1);
        var firstBanner = carousel.Banner.Texture;

        game.Host.Tap("BannerRoot/Next");
        game.Host.RunUntil(() => carousel.Banner.Alpha <= 0.5f);
        game.Host.Tap("BannerRoot/Next");
        game.Host.RunFrames();
        Assert.True(carousel.Banner.Alpha <= 0.5f, "The second tap has restarted the fade-out.");

        // Tap again before the next banner appears. The button is disabled then, so call its method directly.
        game.Host.RunUntil(() => carousel.Banner.Alpha == 0);
        carousel.ChangeNextBanner();
        game.Host.RunFrames(2);
        Assert.NotSame(firstBanner, carousel.Banner.Texture);
        Assert.Same(events[1], carousel.GetDspEventData());
    }

    [Fact]
    public void Tapping_an_event_banner_opens_the_shown_event()
    {
        using var game = new HomeGame();
        var secondEvent = SceneObject.Find<HomeData>().Event[1];
        game.Tap("BannerRoot/Next");
        game.Host.RunUntil(() => SceneObject.Find<HomeEvent>().GetDspEventData() == secondEvent);

        game.Tap("BannerRoot/Banner");
        game.WaitForScene("StorySelect");

        Assert.True(StoryMain.FromHomeEvent);
        Assert.Equal(secondEvent.id, StoryMain.FromHomeEventId);
    }

    [Fact]
    public void Tapping_an_ended_event_returns_to_the_title()
    {
        using var game = new HomeGame();
        var shownEvent = SceneObject.Find<HomeEvent>().GetDspEventData();
        shownEvent.close_at = shownEvent.end_at = "2027-01-05 14:59:59";
        SetGameTime(hour: 15);

        game.Tap("BannerRoot/Banner");
        string message = game.AnswerDialog("Ok");

        Assert.Equal(WebMasterData.Instance.GetMessage(MessageId.EventEndedBody), message);
        game.WaitForScene("Title");
    }

    [Fact]
    public void Buttons_open_their_screens_despite_another_tap()
    {
        (string Button, string Scene)[] buttons =
        [
            ("MenuRoot/News", "News"),
            ("MenuRoot/Gift", "Present"),
            ("MenuRoot/Mission", "MissionPanel"),
            ("MenuRoot/FriendRequest", "FriendSelect"),
            ("MenuRoot/Vote", "Vote"),
            ("MenuRoot/Scenario", "ScenarioSelect"),
            ("ButtonRoot/Gallery", "Gallery"),
            ("ButtonRoot/SoundCollection", "SoundCollection"),
            ("ButtonRoot/Tower", "TowerMain"),
            ("ButtonRoot/Advertise", "Advertise"),
        ];
        using var game = new HomeGame();
        Vector2 menuButton = TouchMap.FindTouchPoint(game.Host.Get("MenuRoot/Menu"), out _)!.Value;

        foreach (var (button, scene) in buttons)
        {
            game.Tap(button);
            game.Host.RunFrames(3);
            game.Host.TapAt(menuButton);
            game.WaitForScene(scene);

            // News and promotions have no footer, and missions enable it later. On the other screens, it must work.
            bool hasFooter = scene is not ("News" or "Advertise" or "MissionPanel");
            if (hasFooter)
            {
                game.Tap("Frame/Buttons/Team");
                game.WaitForScene("CharaMenu");
            }

            game.Open("Home");
        }
    }

    [Fact]
    public void News_and_missions_opened_from_the_home_screen_return_to_it()
    {
        using var game = new HomeGame();
        // Set after a login, when closing the news or missions opens the next screen instead of the home screen.
        NewsMain.FromTitle = MissionPanelMain.FromTitle = true;

        game.Tap("MenuRoot/News");
        game.WaitForScene("News");
        Assert.False(NewsMain.FromTitle);

        game.Open("Home");
        game.Tap("MenuRoot/Mission");
        game.WaitForScene("MissionPanel");
        Assert.False(MissionPanelMain.FromTitle);
    }

    [Fact]
    public void Failed_refresh_can_be_retried_on_another_screen()
    {
        const int Outdated = -1;
        using var game = new HomeGame();
        HomeGame.User.PresentCount = HomeGame.User.FriendReceiveCount = Outdated;

        // The player opens the menu before the refresh fails.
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
        Assert.NotEqual(Outdated, HomeGame.User.PresentCount);
        Assert.NotEqual(Outdated, HomeGame.User.FriendReceiveCount);
    }

    [Fact]
    public void Pending_reward_is_announced_after_the_error_dialog()
    {
        using var game = OpenWithFailedRefresh();

        game.AnswerDialog("Retry");
        game.Host.RunUntil(() => UserPrefs.Instance.UserHomeCallbackOk);

        AssertRewardNoticeAppears(game);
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
        // The data becomes outdated during the fade-out.
        UserPrefs.Instance.WebAPIUserHomeCallAfterTime = OutdatedHomeSeconds;
        game.Proxy.RequestedPaths.Clear();
        game.WaitForScene("Present");

        Assert.Equal(["present/get_list"], game.Proxy.RequestedPaths);
    }

    [Fact]
    public void Home_screen_opens_without_a_login()
    {
        using var host = new TestHost("Home");

        host.RunFrames(OneSecond);

        Assert.False(host.Get("CharaDeck").IsShown);
        Assert.False(host.Get("News/Count").IsShown);
    }

    [Fact]
    public void Idle_home_screen_allocates_no_memory()
    {
        const int HalfMinute = 30 * OneSecond;
        using var game = new HomeGame();
        // Wait until all banners and animations have run once.
        game.Host.RunFrames(HalfMinute);

        long allocatedBefore = GC.GetAllocatedBytesForCurrentThread();
        game.Host.RunFrames(HalfMinute);
        long allocatedBytes = GC.GetAllocatedBytesForCurrentThread() - allocatedBefore;

        // A rare allocation is fine, but there must be none in every frame.
        const int AcceptedBytesPerFrame = 1;
        Assert.InRange(allocatedBytes, 0, HalfMinute * AcceptedBytesPerFrame);
    }

    /// <summary>Leaves the home screen and returns at the given hour of the first day.</summary>
    static void ReturnAt(HomeGame game, int hour)
    {
        SetGameTime(hour);
        NullScene.MoveNextRootScene("Menu");
        game.WaitForScene("Menu");
        NullScene.MoveNextRootScene("Home");
        game.WaitForScene("Home");
        game.Host.RunFrames();
    }

    /// <summary>Changes the time in the game, but not on the server.</summary>
    static void SetGameTime(int hour) =>
        DateTimeHelper.RegisterServerTime(new DateTimeOffset(2027, 1, 5, hour, 0, 0, TimeSpan.FromHours(9)).ToUnixTimeSeconds());

    /// <summary>Starts the game and switches to the view that shows only the leader.</summary>
    /// <param name="changeState">Changes the player's state on the server before the game starts.</param>
    static HomeGame OpenSoloView(Action<PlayerState>? changeState = null)
    {
        var game = new HomeGame(changeState);
        TapAndWait(game, "ViewObj/ViewSolo");
        return game;
    }

    /// <summary>Taps a button that changes the view, and waits until the idols have moved.</summary>
    static void TapAndWait(HomeGame game, string button)
    {
        game.Tap(button);
        game.Host.RunFrames(30);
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
        game.Host.RunFrames(OneSecond);
        game.Proxy.Fault = null;
        return game;
    }

    static void AddPendingReward()
    {
        var reward = UserPrefs.Instance.UnacquiredReward;
        reward.RewardType = AdvertiseRewardData.RewardTypes.Stamina;
        reward.AdsCode = "a1";
    }

    /// <summary>Waits for the notice about the pending reward, and closes it.</summary>
    static void AssertRewardNoticeAppears(HomeGame game)
    {
        string message = game.AnswerDialog("Ok");
        Assert.Equal(WebMasterData.Instance.GetMessage(MessageId.VideoAdRewardPending), message);
    }

    /// <summary>Returns the lines of this type that the idol in a slot can say.</summary>
    static IEnumerable<string> GetLines(int slot, SerifTypeT type) =>
        SceneObject.Find<HomeData>().CharaDeck[slot].Serif.Where(serif => serif.Type == (int)type).Select(serif => serif.Serif);
}
