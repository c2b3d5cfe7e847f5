using net;

namespace Velmira.Tests.Shell;

/// <summary>Tests the header and the footer, which open other screens when the player taps them.</summary>
public sealed class BarTests : IDisposable
{
    readonly TestHost host = new("TestSystem", "RoomA") { UtcNow = new DateTime(2026, 4, 1, 3, 0, 0) };

    static Header Header => Header.Instance;

    static Footer Footer => Footer.Instance;

    static UserData User => UserPrefs.Instance.User;

    public void Dispose() => host.Dispose();

    [Fact]
    public void Header_shows_the_player()
    {
        LogIn(new() { rank = 7, stamina = 30, exp = 5, payJewel = 100, freeJewel = 25, ageageCoin = 900 });
        User.Profile.name = "[ff0000]ルカ";
        User.StaminaMax = 60;
        User.ExperienceMax = 0;
        Header.Open();

        Assert.Equal("[ff0000]ルカ", Header.Name.Text);
        Assert.Equal("7", Header.Rank.Text);
        Assert.Equal("30/60", Header.Stamina.Text);
        Assert.Equal("125", Header.Stones.Text);
        Assert.Equal("900", Header.Coins.Text);
        Assert.Equal(30f / 60, Header.StaminaBar.Value);
        Assert.Equal(0, Header.ExperienceBar.Value);

        Header.RecoveryStamina();
        Assert.Equal("31/60", Header.Stamina.Text);
    }

    [Fact]
    public void Bars_show_sample_values_without_a_login()
    {
        OpenBars();
        Assert.Equal("88", Header.Rank.Text);
        Assert.Equal("22", Footer.StoryCount.Text);
    }

    /// <summary>The server updates the coins of players who are logged in.</summary>
    [Fact]
    public void Coins_can_only_be_added_without_a_login()
    {
        Header.Open();
        int sampleCoins = Header.GameMoney;
        Header.AddGameMoney(-96);
        Assert.Equal(sampleCoins - 96, Header.GameMoney);

        LogIn(new() { ageageCoin = 900 });
        Header.Open();
        Header.AddGameMoney(50);
        Assert.Equal(900, Header.GameMoney);
    }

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
    public void Recovery_time_is_capped_at_99_hours()
    {
        const int FiveDays = 5 * 24 * 60 * 60;
        Header.Open();
        Header.DspFullRecoverTime(GetUnixTime() + FiveDays + (5 * 60) + 9);
        Assert.Equal("99:05:09", Header.RecoverTime.Text);
    }

    [Fact]
    public void Story_badge_counts_new_stories_that_can_be_played_now()
    {
        // Today is a Wednesday.
        const int Wednesday = 3, Thursday = 4, UnknownCategory = 9;
        MasterTables.Load(new()
        {
            masterStage =
            [
                new() { id = "main", data_type = DataType.InUse, category = StageCategory.Main },
                new() { id = "side", data_type = DataType.InUse, category = StageCategory.Side },
                new() { id = "Wednesday", data_type = DataType.InUse, category = StageCategory.Side, condition_week = Wednesday },
                new() { id = "Thursday", data_type = DataType.InUse, category = StageCategory.Side, condition_week = Thursday },
                new() { id = "ended", data_type = DataType.InUse, category = StageCategory.Side, open_at = "2026-01-01 00:00:00", close_at = "2026-02-01 00:00:00" },
                new() { id = "next month", data_type = DataType.InUse, category = StageCategory.Event, event_id = "evt" },
                new() { id = "unknown category", data_type = DataType.InUse, category = UnknownCategory },
                new() { id = "not in use", category = StageCategory.Main },
            ],
            masterEvent =
            [
                new()
                {
                    id = "evt",
                    announce_at = "2026-03-01 00:00:00", open_at = "2026-05-01 00:00:00", close_at = "2026-06-01 00:00:00", end_at = "2026-07-01 00:00:00",
                },
            ],
        });
        LogIn(new());

        ShowStories(StoryState.New, "main", "side", "Wednesday");
        Assert.Equal("3", Footer.StoryCount.Text);

        Assert.All(["Thursday", "ended", "next month", "unknown category", "not in use", "missing"], story =>
        {
            ShowStories(StoryState.New, story);
            Assert.DoesNotContain(Footer.StoryBadge, part => part.Active);
        });

        ShowStories(StoryState.Tried, "main");
        Assert.DoesNotContain(Footer.StoryBadge, part => part.Active);

        static void ShowStories(int state, params string[] ids)
        {
            User.StoryInfo = [.. ids.Select(id => new StoryInfo { storyId = id, state = state })];
            Footer.Open(button_enable: true);
        }
    }

    [Fact]
    public void Tab_waits_until_the_screen_has_saved()
    {
        OpenBars();
        int saveCount = 0;
        Footer.SetExitCallback(() => saveCount++);

        host.Tap("Buttons/Shop");
        host.RunFrames(60);
        Assert.Equal(1, saveCount);
        Assert.Equal("RoomA", Scenes.Active);
        Assert.False(kx_uo.IsFadeDraw());

        Footer.DisableExitCallbackWait();
        WaitUntilScreenCloses();
    }

    [Fact]
    public void Bars_cannot_be_tapped_while_the_screen_saves()
    {
        OpenBars();
        Footer.SetExitCallback(() => { });
        host.Tap("Buttons/Shop");
        Assert.All(["Buttons/Shop", "Buttons/Home", "Stamina/Plus"], button => Assert.Throws<InvalidOperationException>(() => host.Tap(button)));
    }

    [Fact]
    public void Tab_hides_the_bars_and_blocks_touches_until_the_next_screen_opens()
    {
        OpenBars();
        host.Tap("Buttons/Shop");
        WaitUntilScreenCloses();

        Assert.False(Footer.Frame.Active);
        Assert.False(Header.Frame.Active);
        Assert.Equal(["SE_TAP", "MENU"], host.PlayedClips);
        Assert.True(Footer.Guard.IsShown);
        host.RunUntil(() => !Footer.Guard.IsShown, 200);
    }

    [Fact]
    public void Footer_can_be_part_of_a_scene()
    {
        var ui = new SceneObject("Ui");
        ui.Add<UiRoot>();
        ui.Add<UiCamera>();
        var sceneFooter = Resources.Load<SceneObject>("IF_Common/Footer").Clone();
        sceneFooter.SetParent(ui);
        Assert.Same(sceneFooter.Get<Footer>(), Footer);

        OpenBars();
        host.Tap("Buttons/Shop");
        WaitUntilScreenCloses();
    }

    [Fact]
    public void Pending_move_is_canceled_when_another_screen_opens()
    {
        OpenBars();
        Header.SetExitCallback(() => { });
        host.Tap("Stamina/Plus");
        host.RunFrames(10);

        Scenes.Load("RoomB");
        host.RunFrames(2);
        Assert.False(Header.Guard.IsShown);

        // The old screen has finished saving, but the player is no longer there.
        OpenBars();
        Header.DisableExitCallbackWait();
        host.RunFrames(60);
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
        WaitUntilScreenCloses();
    }

    [Fact]
    public void Tab_shrinks_while_pressed()
    {
        OpenBars();
        var tab = host.Get("Buttons/Shop");

        Input.Enqueue(new InputEvent(InputKind.Press, 0, TouchMap.FindTouchPoint(tab, out _)!.Value));
        host.RunFrames(3);
        Assert.True(tab.Scale.X < 1);
    }

    [Fact]
    public void Tab_does_nothing_during_another_scene_change()
    {
        OpenBars();
        Footer.SetExitCallback(() => Assert.Fail("The other move already saves the screen."));

        NullScene.MoveNextRootScene("RoomB");
        host.Tap("Buttons/Shop");
        host.RunUntil(() => Scenes.Active == "RoomB", 200);
        host.RunFrames(100);
        Assert.Equal("RoomB", Scenes.Active);
    }

    [Fact]
    public void Bars_ignore_taps_during_a_fade_out()
    {
        OpenBars();
        kx_uo.Fade();
        host.RunFrames();

        host.Tap("Buttons/Shop");
        host.Tap("Stamina/Plus");
        host.RunFrames(100);
        Assert.Equal("RoomA", Scenes.Active);
    }

    [Fact]
    public void Bar_slides_out_by_the_same_distance_after_an_interruption()
    {
        OpenBars();
        float hiddenY = Header.Frame.Position.Y + Header.SlidePos;

        Header.SlideOut();
        host.RunFrames(5);
        SlideOut();
        Assert.Equal(hiddenY, Header.Frame.Position.Y);

        // Unlike Close and Open, SetActive doesn't reset the position.
        Header.SetActive(false);
        Header.SetActive(true);
        Assert.True(Header.Frame.Active);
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

    static void LogIn(ResourceInfo resources)
    {
        User.Resource = resources;
        Logined.Instance.IsLogined = true;
    }

    long GetUnixTime() => new DateTimeOffset(host.UtcNow, TimeSpan.Zero).ToUnixTimeSeconds();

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

    /// <summary>Waits for the fade-out, after which an empty scene is loaded before the next screen.</summary>
    void WaitUntilScreenCloses() => host.RunUntil(() => Scenes.Active == "NullScene", 70);
}
