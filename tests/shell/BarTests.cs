using System.Numerics;
using net;

namespace Velmira.Tests.Shell;

/// <summary>Tests the header and the footer, which open other screens when the player taps them.</summary>
public sealed class BarTests : IDisposable
{
    /// <summary>Number of frames after which a screen has certainly faded out and closed.</summary>
    const int EnoughToClose = 100;

    /// <summary>Starts at noon on a Wednesday in Japan.</summary>
    readonly TestHost host = new("TestSystem", "RoomA") { UtcNow = new DateTime(2026, 4, 1, 3, 0, 0) };

    static Header Header => Header.Instance;

    static Footer Footer => Footer.Instance;

    static UserData User => UserPrefs.Instance.User;

    public void Dispose() => host.Dispose();

    [Fact]
    public void Header_shows_the_player()
    {
        LogIn(new() { rank = 7, stamina = 30, exp = 5, payJewel = 100, freeJewel = 25, ageageCoin = 900 });
        User.Profile.name = "ルカ";
        User.StaminaMax = 60;
        User.ExperienceMax = 20;

        Header.Open();

        Assert.Equal("ルカ", Header.Name.Text);
        Assert.Equal("7", Header.Rank.Text);
        Assert.Equal("30/60", Header.Stamina.Text);
        Assert.Equal("5/20", Header.Experience.Text);
        Assert.Equal("125", Header.Stones.Text);
        Assert.Equal("900", Header.Coins.Text);
        Assert.Equal(30f / 60, Header.StaminaBar.Value);
        Assert.Equal(5f / 20, Header.ExperienceBar.Value);
    }

    [Fact]
    public void Tags_in_a_player_name_are_shown_as_text()
    {
        LogIn(new());
        User.Profile.name = "[ff0000]ルカ";

        Header.Open();

        Assert.Equal("[ff0000]ルカ", Header.Name.Text);
        Assert.False(Header.Name.Markup);
    }

    [Fact]
    public void Experience_bar_is_empty_if_the_maximum_is_unknown()
    {
        LogIn(new() { exp = 5 });
        User.ExperienceMax = 0;

        Header.Open();

        Assert.Equal(0, Header.ExperienceBar.Value);
    }

    [Fact]
    public void Header_shows_recovered_stamina_immediately()
    {
        LogIn(new() { stamina = 30 });
        User.StaminaMax = 60;
        Header.Open();

        Header.RecoveryStamina();

        Assert.Equal("31/60", Header.Stamina.Text);
    }

    [Fact]
    public void Bars_show_sample_values_without_a_login()
    {
        const string SampleRank = "88", SampleStoryCount = "22";

        OpenBars();

        Assert.Equal(SampleRank, Header.Rank.Text);
        Assert.Equal(SampleStoryCount, Footer.StoryCount.Text);
    }

    /// <summary>The server updates the coins of players who are logged in.</summary>
    [Theory]
    [InlineData(false, -100)]
    [InlineData(true, 0)]
    public void Header_changes_the_number_of_coins_only_without_a_login(bool isLoggedIn, int expectedChange)
    {
        Logined.Instance.IsLogined = isLoggedIn;
        Header.Open();
        int previousCoins = Header.GameMoney;

        Header.AddGameMoney(-100);

        Assert.Equal(previousCoins + expectedChange, Header.GameMoney);
    }

    /// <param name="secondsToFull">0 if stamina is already full.</param>
    /// <param name="expectedText">Null if the time is hidden.</param>
    [Theory]
    [InlineData(1000, 299, "04:59")]
    [InlineData(1000, 0, null)]
    [InlineData(0, 299, null)]
    public void Header_shows_the_time_until_the_next_stamina_point(int secondsToFull, int secondsToNext, string? expectedText)
    {
        Header.Open();
        long now = GetUnixTime();

        Header.DspRecoverTime(now + secondsToFull, now + secondsToNext);

        Assert.Equal(expectedText, Header.RecoverTime.Self.Active ? Header.RecoverTime.Text : null);
    }

    [Fact]
    public void Hours_until_stamina_is_full_are_capped_at_99()
    {
        var timeToFull = new TimeSpan(days: 5, hours: 0, minutes: 5, seconds: 9);
        Header.Open();

        Header.DspFullRecoverTime(GetUnixTime() + (long)timeToFull.TotalSeconds);

        Assert.Equal("99:05:09", Header.RecoverTime.Text);
    }

    [Theory]
    [InlineData("main", 1)]
    [InlineData("side", 1)]
    [InlineData("today", 1)]
    [InlineData("tomorrow", 0)]
    [InlineData("ended", 0)]
    [InlineData("next month", 0)]
    [InlineData("unknown category", 0)]
    [InlineData("not in use", 0)]
    [InlineData("not in the master data", 0)]
    public void Story_badge_counts_only_stories_that_can_be_played_now(string newStory, int expectedCount)
    {
        LoadStages();

        OpenFooterWithStories((newStory, StoryState.New));

        Assert.Equal(expectedCount.ToString(), Footer.StoryCount.Text);
    }

    [Fact]
    public void Story_badge_shows_the_number_of_new_stories()
    {
        LoadStages();

        OpenFooterWithStories(("main", StoryState.New), ("side", StoryState.New), ("today", StoryState.Tried));

        Assert.Equal("2", Footer.StoryCount.Text);
        Assert.All(Footer.StoryBadge, static part => Assert.True(part.Active));
    }

    [Fact]
    public void Story_badge_is_hidden_without_new_stories()
    {
        LoadStages();

        OpenFooterWithStories(("main", StoryState.Tried));

        Assert.All(Footer.StoryBadge, static part => Assert.False(part.Active));
    }

    [Fact]
    public void Tab_waits_until_the_screen_has_saved()
    {
        OpenBars();
        int saveCount = 0;
        Footer.SetExitCallback(() => saveCount++);

        host.Tap("Buttons/Shop");
        host.RunFrames(EnoughToClose);
        Assert.Equal(1, saveCount);
        Assert.Equal("RoomA", Scenes.Active);
        Assert.False(kx_uo.IsFadeDraw());

        // This reports that the screen has finished saving.
        Footer.DisableExitCallbackWait();
        AssertShopOpens();
    }

    [Theory]
    [InlineData("Buttons/Shop")]
    [InlineData("Buttons/Home")]
    [InlineData("Stamina/Plus")]
    public void Bars_cannot_be_tapped_while_the_screen_saves(string button)
    {
        OpenBars();
        Footer.SetExitCallback(StartSaving);

        host.Tap("Buttons/Shop");

        // Tap throws because something covers the button.
        Assert.Throws<InvalidOperationException>(() => host.Tap(button));
    }

    [Fact]
    public void Tab_hides_the_bars_and_blocks_touches_until_the_next_screen_opens()
    {
        OpenBars();

        host.Tap("Buttons/Shop");
        host.RunUntil(static () => Scenes.Active != "RoomA");
        Assert.False(Footer.Frame.Active);
        Assert.False(Header.Frame.Active);
        Assert.True(Footer.Guard.IsShown);

        AssertShopOpens();
        host.RunFrames();
        Assert.False(Footer.Guard.IsShown);
    }

    [Fact]
    public void Tab_plays_a_sound_and_starts_the_music_of_the_next_screen()
    {
        OpenBars();

        host.Tap("Buttons/Shop");
        host.RunUntil(static () => Scenes.Active != "RoomA");

        Assert.Equal(["SE_TAP", "MENU"], host.PlayedClips);
    }

    /// <summary>A tab stops the old scene's routines, but not the footer's own, which opens the next screen.</summary>
    [Fact]
    public void Tab_works_if_the_footer_belongs_to_the_scene()
    {
        var ui = new SceneObject("Ui");
        ui.Add<UiRoot>();
        ui.Add<UiCamera>();
        SceneObject sceneFooter = Resources.Load<SceneObject>("IF_Common/Footer").Clone();
        sceneFooter.SetParent(ui);
        Assert.Same(sceneFooter, Footer.Instance.Self);
        OpenBars();

        host.Tap("Buttons/Shop");

        AssertShopOpens();
    }

    [Fact]
    public void Move_that_waits_for_saving_is_canceled_when_another_screen_opens()
    {
        OpenBars();
        Header.SetExitCallback(StartSaving);
        host.Tap("Stamina/Plus");
        host.RunFrames(10);

        // The header is still waiting for the screen to save.
        Scenes.Load("RoomB");
        host.RunFrames(2);
        Assert.False(Header.Guard.IsShown);

        // The old screen has finished saving, but the player is no longer there.
        OpenBars();
        Header.DisableExitCallbackWait();
        host.RunFrames(EnoughToClose);
        Assert.Equal("RoomB", Scenes.Active);
        Assert.False(kx_uo.IsFadeDraw());
    }

    [Fact]
    public void Tab_does_not_save_the_previous_screen()
    {
        OpenBars();
        Footer.SetExitCallback(() => Assert.Fail("The previous screen should not be called."));
        Scenes.Load("RoomB");
        OpenBars();

        host.Tap("Buttons/Shop");

        AssertShopOpens();
    }

    [Fact]
    public void Tab_shrinks_while_pressed()
    {
        OpenBars();
        SceneObject tab = host.Get("Buttons/Shop");
        Vector2 pointOnTab = TouchMap.FindTouchPoint(tab, out _)!.Value;

        Input.Enqueue(new InputEvent(InputKind.Press, TouchId: 0, pointOnTab));
        host.RunFrames(3);

        Assert.True(tab.Scale.X < 1);
    }

    [Fact]
    public void Tab_does_nothing_during_another_scene_change()
    {
        OpenBars();
        Footer.SetExitCallback(() => Assert.Fail("The tab should not make the closing screen save its changes."));
        NullScene.MoveNextRootScene("RoomB");

        host.Tap("Buttons/Shop");

        host.RunUntil(static () => Scenes.Active == "RoomB");
        host.RunFrames(EnoughToClose);
        Assert.Equal("RoomB", Scenes.Active);
    }

    [Theory]
    [InlineData("Buttons/Shop")]
    [InlineData("Stamina/Plus")]
    public void Bars_ignore_taps_during_a_fade_out(string button)
    {
        OpenBars();
        kx_uo.Fade();
        host.RunFrames();

        host.Tap(button);

        host.RunFrames(EnoughToClose);
        Assert.Equal("RoomA", Scenes.Active);
    }

    [Fact]
    public void Bar_slides_out_by_the_same_distance_after_an_interruption()
    {
        OpenBars();
        float hiddenY = Header.Frame.Position.Y + Header.SlidePos;
        Header.SlideOut();
        host.RunFrames(5);
        Assert.NotEqual(hiddenY, Header.Frame.Position.Y);

        SlideOut();

        Assert.Equal(hiddenY, Header.Frame.Position.Y);
    }

    [Fact]
    public void Bar_returns_to_its_position_when_it_reopens_or_slides_in()
    {
        OpenBars();
        float startY = Header.Frame.Position.Y;

        SlideOut();
        Header.Close();
        Header.Open();
        Assert.Equal(startY, Header.Frame.Position.Y);

        SlideOut();
        Header.SlideIn();
        host.RunFrames(20);
        Assert.Equal(startY, Header.Frame.Position.Y);
    }

    [Fact]
    public void Bar_keeps_its_position_when_it_is_only_hidden_and_shown()
    {
        OpenBars();
        SlideOut();
        float hiddenY = Header.Frame.Position.Y;

        Header.SetActive(false);
        Header.SetActive(true);

        Assert.True(Header.Frame.Active);
        Assert.Equal(hiddenY, Header.Frame.Position.Y);
    }

    [Fact]
    public void Buttons_are_faded_on_screens_on_which_they_never_work()
    {
        Collider[] buttons = [Header.StaminaPlus, .. Footer.Tabs];

        Bars.Open(hasButtons: false);
        Assert.All(buttons, static button => Assert.False(button.Enabled || button.Get<Widget>().Alpha == 1));

        Bars.Open();
        Assert.All(buttons, static button => Assert.True(button.Enabled && button.Get<Widget>().Alpha == 1));
    }

    static void LogIn(ResourceInfo resources)
    {
        User.Resource = resources;
        Logined.Instance.IsLogined = true;
    }

    /// <summary>Loads stages whose IDs say when they can be played. Today is Wednesday, day 3 of the week.</summary>
    static void LoadStages() => MasterTables.Load(new()
    {
        masterStage =
        [
            new() { id = "main", data_type = DataType.InUse, category = StageCategory.Main },
            new() { id = "side", data_type = DataType.InUse, category = StageCategory.Side },
            new() { id = "today", data_type = DataType.InUse, category = StageCategory.Side, condition_week = 3 },
            new() { id = "tomorrow", data_type = DataType.InUse, category = StageCategory.Side, condition_week = 4 },
            new()
            {
                id = "ended", data_type = DataType.InUse, category = StageCategory.Side,
                open_at = "2026-01-01 00:00:00", close_at = "2026-02-01 00:00:00",
            },
            new() { id = "next month", data_type = DataType.InUse, category = StageCategory.Event, event_id = "evt" },
            new() { id = "unknown category", data_type = DataType.InUse, category = 9 },
            new() { id = "not in use", category = StageCategory.Main },
        ],
        masterEvent =
        [
            new()
            {
                id = "evt",
                announce_at = "2026-03-01 00:00:00", open_at = "2026-05-01 00:00:00",
                close_at = "2026-06-01 00:00:00", end_at = "2026-07-01 00:00:00",
            },
        ],
    });

    static void OpenFooterWithStories(params (string Id, int State)[] stories)
    {
        LogIn(new());
        User.StoryInfo = [.. stories.Select(static story => new StoryInfo { storyId = story.Id, state = story.State })];
        Footer.Open(button_enable: true);
    }

    long GetUnixTime() => new DateTimeOffset(host.UtcNow, TimeSpan.Zero).ToUnixTimeSeconds();

    /// <summary>
    /// Exit callback of a screen that keeps saving until <see cref="ScreenBar.DisableExitCallbackWait"/> is called.
    /// </summary>
    static void StartSaving()
    {
    }

    void OpenBars()
    {
        Header.Open();
        Footer.Open(button_enable: true);
        host.RunFrames();
    }

    void SlideOut()
    {
        Header.SlideOut();
        host.RunFrames(20);
    }

    void AssertShopOpens() => host.RunUntil(static () => Scenes.Active == "Shop");
}
