namespace Velmira.Tests.Shell;

public sealed class BarTests : IDisposable
{
    readonly TestHost host = new("TestSystem", "RoomA") { UtcNow = new DateTime(2026, 4, 1, 3, 0, 0) };

    static Header Header => Header.Instance;

    static Footer Footer => Footer.Instance;

    public void Dispose() => host.Dispose();

    [Fact]
    public void Header_shows_the_player()
    {
        Header.Open();
        Assert.Equal("88", Header.Rank.Text);
        Header.AddGameMoney(-96);
        Assert.Equal(4000, Header.GameMoney);

        var user = UserPrefs.Instance.User;
        user.Profile = new() { name = "[ff0000]ルカ", titleId = "tit_0009" };
        user.Resource = new() { rank = 7, stamina = 30, exp = 5, payJewel = 100, freeJewel = 25, ageageCoin = 900 };
        user.StaminaMax = 60;
        user.ExperienceMax = 0;
        Logined.Instance.IsLogined = true;
        Header.Open();

        Assert.Equal("[ff0000]ルカ", Header.Name.Text);
        Assert.Equal("7", Header.Rank.Text);
        Assert.Equal("30/60", Header.Stamina.Text);
        Assert.Equal("125", Header.Stones.Text);
        Assert.Equal("900", Header.Coins.Text);
        Assert.Equal(0.5f, Header.StaminaBar.Value);
        Assert.Equal(0, Header.ExperienceBar.Value);
        Header.AddGameMoney(50);
        Assert.Equal(900, Header.GameMoney);
        Header.RecoveryStamina();
        Assert.Equal("31/60", Header.Stamina.Text);
    }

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
        Header.Open();
        Header.DspFullRecoverTime(GetUnixTime() + (5 * 86400) + 309);
        Assert.Equal("99:05:09", Header.RecoverTime.Text);
    }

    [Fact]
    public void Story_badge_counts_playable_stories()
    {
        Footer.Open(button_enable: true);
        Assert.Equal("22", Footer.StoryCount.Text);

        MasterTables.LoadJson("""
            "masterStage":[{"id":"main","data_type":1,"category":1},{"id":"off","data_type":0,"category":1},
            {"id":"wednesday","data_type":1,"category":2,"condition_week":3},{"id":"thursday","data_type":1,"category":2,"condition_week":4},
            {"id":"side","data_type":1,"category":2},{"id":"over","data_type":1,"category":2,"open_at":"2026-01-01 00:00:00","close_at":"2026-02-01 00:00:00"},
            {"id":"soon","data_type":1,"category":3,"event_id":"evt"},{"id":"other","data_type":1,"category":9},{"id":"played","data_type":1,"category":1}],
            "masterEvent":[{"id":"evt","announce_at":"2026-03-01 00:00:00","open_at":"2026-05-01 00:00:00","close_at":"2026-06-01 00:00:00","end_at":"2026-07-01 00:00:00"}]
            """);
        Logined.Instance.IsLogined = true;
        string[] unplayedStories = ["main", "off", "wednesday", "thursday", "side", "over", "soon", "other", "gone"];
        UserPrefs.Instance.User.StoryInfo =
        [
            .. unplayedStories.Select(id => new net.StoryInfo { storyId = id, state = net.StoryState.New }),
            new() { storyId = "played", state = net.StoryState.Tried },
        ];
        Footer.Open(button_enable: true);
        // Only "main", "wednesday" and "side" can be played now.
        Assert.Equal("3", Footer.StoryCount.Text);

        UserPrefs.Instance.User.StoryInfo.Clear();
        Footer.Open(button_enable: true);
        Assert.DoesNotContain(Footer.StoryBadge, part => part.Active);
    }

    [Fact]
    public void Tab_waits_until_the_screen_has_saved()
    {
        OpenBars();
        int saveCount = 0;
        Footer.SetExitCallback(() => saveCount++);
        host.Tap("Buttons/Shop");
        // The header and footer can't be tapped while the screen is saving.
        foreach (string button in (string[])["Buttons/Shop", "Buttons/Home", "Stamina/Plus"])
            Assert.Throws<InvalidOperationException>(() => host.Tap(button));
        host.RunFrames(60);
        Assert.Equal(1, saveCount);
        Assert.Equal("RoomA", Scenes.Active);
        Assert.False(kx_uo.IsFadeDraw());

        Footer.DisableExitCallbackWait();
        host.RunUntil(() => Scenes.Active == "NullScene", 70);
        Assert.False(Footer.Frame.Active);
        Assert.False(Header.Frame.Active);
        Assert.Equal(["SE_TAP", "MENU"], host.PlayedClips);
        // The old screen must not accept touches anymore, but the next one must.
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
        host.RunUntil(() => Scenes.Active == "NullScene", 70);
    }

    [Fact]
    public void Pending_move_is_canceled_when_the_scene_changes()
    {
        OpenBars();
        Header.SetExitCallback(() => { });
        Footer.SetExitCallback(() => Assert.Fail("The previous screen should not be called."));
        host.Tap("Stamina/Plus");
        host.RunFrames(10);
        Scenes.Load("RoomB");
        host.RunFrames(2);
        Assert.False(Header.Guard.IsShown);

        OpenBars();
        Header.DisableExitCallbackWait();
        host.RunFrames(60);
        Assert.Equal("RoomB", Scenes.Active);
        Assert.False(kx_uo.IsFadeDraw());
        host.Tap("Buttons/Shop");
        host.RunUntil(() => Scenes.Active == "NullScene", 70);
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
    public void Bar_returns_to_its_position_after_interrupted_slides()
    {
        OpenBars();
        var frame = Header.Frame;
        float startY = frame.Position.Y;
        Header.SlideOut();
        host.RunFrames(5);
        Header.SlideOut();
        host.RunFrames(20);
        Header.SetActive(false);
        Header.SetActive(true);
        Assert.True(frame.Active);
        Assert.Equal(startY + 100, frame.Position.Y);
        Header.Close();
        Header.Open();
        Assert.Equal(startY, frame.Position.Y);
        Header.SlideOut();
        host.RunFrames(20);
        Header.SlideIn();
        host.RunFrames(20);
        Assert.Equal(startY, frame.Position.Y);
    }

    long GetUnixTime() => new DateTimeOffset(host.UtcNow, TimeSpan.Zero).ToUnixTimeSeconds();

    void OpenBars()
    {
        Header.Open();
        Footer.Open(button_enable: true);
        host.RunFrames();
    }
}
