namespace Velmira.Tests.Shell;

public sealed class BarTests : IDisposable
{
    readonly TestHost host = new("TestSystem", "RoomA") { UtcNow = new DateTime(2026, 4, 1, 3, 0, 0) };

    static Header Top => Header.Instance;

    static Footer Tabs => Footer.Instance;

    public void Dispose() => host.Dispose();

    [Fact]
    public void The_status_bar_shows_the_player()
    {
        Top.Open();
        Assert.Equal("88", Top.Rank.Text);
        Top.AddGameMoney(-96);
        Assert.Equal(4000, Top.GameMoney);

        var user = UserPrefs.Instance.User;
        user.Profile = new() { name = "[ff0000]ルカ", titleId = "tit_0009" };
        user.Resource = new() { rank = 7, stamina = 30, exp = 5, payJewel = 100, freeJewel = 25, ageageCoin = 900 };
        user.StaminaMax = 60;
        user.ExperienceMax = 0;
        Logined.Instance.IsLogined = true;
        Top.Open();

        Assert.Equal(("[ff0000]ルカ", "7", "30/60", "125", "900"),
            (Top.Name.Text, Top.Rank.Text, Top.Stamina.Text, Top.Stones.Text, Top.Coins.Text));
        Assert.Equal((0.5f, 0), (Top.StaminaBar.Value, Top.ExperienceBar.Value));
        Top.AddGameMoney(50);
        Assert.Equal(900, Top.GameMoney);
        Top.RecoveryStamina();
        Assert.Equal("31/60", Top.Stamina.Text);
    }

    [Theory]
    [InlineData(1000, 299, "04:59")]
    [InlineData(1000, 0, null)]
    [InlineData(0, 299, null)]
    public void The_clock_runs_to_the_next_point_of_stamina(int full, int next, string? text)
    {
        Top.Open();
        long now = new DateTimeOffset(host.UtcNow, TimeSpan.Zero).ToUnixTimeSeconds();
        Top.DspRecoverTime(now + full, now + next);
        Assert.Equal(text, Top.RecoverTime.Self.Active ? Top.RecoverTime.Text : null);
    }

    [Fact]
    public void Five_days_to_full_stamina_show_as_99_hours()
    {
        Top.Open();
        Top.DspFullRecoverTime(new DateTimeOffset(host.UtcNow, TimeSpan.Zero).ToUnixTimeSeconds() + (5 * 86400) + 309);
        Assert.Equal("99:05:09", Top.RecoverTime.Text);
    }

    [Fact]
    public void The_story_tab_counts_what_can_be_played_now()
    {
        Tabs.Open(true);
        Assert.Equal("22", Tabs.StoryCount.Text);

        MasterTables.LoadJson("""
            "masterStage":[{"id":"main","data_type":1,"category":1},{"id":"off","data_type":0,"category":1},
            {"id":"wednesday","data_type":1,"category":2,"condition_week":3},{"id":"thursday","data_type":1,"category":2,"condition_week":4},
            {"id":"side","data_type":1,"category":2},{"id":"over","data_type":1,"category":2,"open_at":"2026-01-01 00:00:00","close_at":"2026-02-01 00:00:00"},
            {"id":"soon","data_type":1,"category":3,"event_id":"evt"},{"id":"other","data_type":1,"category":9},{"id":"played","data_type":1,"category":1}],
            "masterEvent":[{"id":"evt","announce_at":"2026-03-01 00:00:00","open_at":"2026-05-01 00:00:00","close_at":"2026-06-01 00:00:00","end_at":"2026-07-01 00:00:00"}]
            """);
        Logined.Instance.IsLogined = true;
        UserPrefs.Instance.User.StoryInfo =
            [.. "main off wednesday thursday side over soon other gone".Split(' ').Select(id => new net.StoryInfo { storyId = id, state = 1 }),
            new net.StoryInfo { storyId = "played", state = 2 }];
        Tabs.Open(true);
        Assert.Equal("3", Tabs.StoryCount.Text);

        UserPrefs.Instance.User.StoryInfo.Clear();
        Tabs.Open(true);
        Assert.DoesNotContain(Tabs.StoryBadge, part => part.Active);
    }

    [Fact]
    public void A_tab_waits_until_the_screen_has_saved()
    {
        Open();
        int saves = 0;
        Tabs.SetExitCallback(() => saves++);
        host.Tap("Buttons/Shop");
        foreach (string other in (string[])["Buttons/Shop", "Buttons/Home", "Stamina/Plus"])
            Assert.Throws<InvalidOperationException>(() => host.Tap(other));
        host.Frames(60);
        Assert.Equal((1, "RoomA", false), (saves, Scenes.Active, kx_uo.IsFadeDraw()));

        Tabs.DisableExitCallbackWait();
        host.Until(() => Scenes.Active == "NullScene", 70);
        Assert.False(Tabs.Frame.Active || Top.Frame.Active);
        Assert.Equal(["SE_TAP", "MENU"], host.Played);
        // Nothing may be bought on the screen that is being left, nor may the next one be dead.
        Assert.True(Tabs.Guard.Shown);
        host.Until(() => !Tabs.Guard.Shown, 200);
    }

    /// <summary>Developers' scenes may have a bar of their own.</summary>
    [Fact]
    public void A_bar_that_stands_in_the_scene_leads_away_too()
    {
        var place = new SceneObject("Ui");
        place.Add<UiRoot>();
        place.Add<UiCamera>();
        var own = Resources.Load<SceneObject>("IF_Common/Footer").Clone();
        own.SetParent(place);
        Assert.Same(own.Get<Footer>(), Tabs);
        Open();
        host.Tap("Buttons/Shop");
        host.Until(() => Scenes.Active == "NullScene", 70);
    }

    [Fact]
    public void A_move_that_a_lost_screen_never_released_does_not_come_back()
    {
        Open();
        Top.SetExitCallback(() => { });
        Tabs.SetExitCallback(() => Assert.Fail("The screen is gone."));
        host.Tap("Stamina/Plus");
        host.Frames(10);
        Scenes.Load("RoomB");
        host.Frames(2);
        Assert.False(Top.Guard.Shown);

        Open();
        Top.DisableExitCallbackWait();
        host.Frames(60);
        Assert.Equal(("RoomB", false), (Scenes.Active, kx_uo.IsFadeDraw()));
        host.Tap("Buttons/Shop");
        host.Until(() => Scenes.Active == "NullScene", 70);
    }

    [Fact]
    public void A_tab_gives_in_under_the_finger()
    {
        Open();
        var tab = host.Get("Buttons/Shop");
        Input.Feed(new InputEvent(InputKind.Press, 0, TouchMap.PlaceOn(tab, out _)!.Value));
        host.Frames(3);
        Assert.True(tab.Scale.X < 1);
    }

    [Fact]
    public void A_tab_does_nothing_once_the_screen_is_leaving()
    {
        Open();
        Tabs.SetExitCallback(() => Assert.Fail("The screen saves by itself."));
        NullScene.MoveNextRootScene("RoomB");
        host.Tap("Buttons/Shop");
        host.Until(() => Scenes.Active == "RoomB", 200);
        host.Frames(100);
        Assert.Equal("RoomB", Scenes.Active);
    }

    [Fact]
    public void No_bar_answers_while_the_screen_goes_dark()
    {
        Open();
        kx_uo.Fade();
        host.Frames();
        host.Tap("Buttons/Shop");
        host.Tap("Stamina/Plus");
        host.Frames(100);
        Assert.Equal("RoomA", Scenes.Active);
    }

    [Fact]
    public void A_bar_finds_its_place_again_after_slides_that_never_ended()
    {
        Open();
        var frame = Top.Frame;
        float place = frame.Position.Y;
        Top.SlideOut();
        host.Frames(5);
        Top.SlideOut();
        host.Frames(20);
        Top.SetActive(false);
        Top.SetActive(true);
        Assert.Equal((true, place + 100), (frame.Active, frame.Position.Y));
        Top.Close();
        Top.Open();
        Assert.Equal(place, frame.Position.Y);
        Top.SlideOut();
        host.Frames(20);
        Top.SlideIn();
        host.Frames(20);
        Assert.Equal(place, frame.Position.Y);
    }

    void Open()
    {
        Top.Open();
        Tabs.Open(true);
        host.Frames();
    }
}
