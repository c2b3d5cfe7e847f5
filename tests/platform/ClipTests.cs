namespace Velmira.Tests;

/// <summary>
/// Plays the clips in <c>tests/content/Scenes/TestClip.xml</c>. "In" starts automatically: in 0.2 seconds, an object
/// fades in, shrinks from scale 3 to 1 and gets the sprite "stamp". "Turn" rotates it once per second in a loop.
/// </summary>
public sealed class ClipTests : IDisposable
{
    readonly TestHost host = new("TestClip");
    readonly AnimPlayer player;
    readonly SceneObject mark;

    /// <summary>The events raised by the clips.</summary>
    readonly List<string> events;

    public ClipTests()
    {
        player = host.Get("Player").Get<AnimPlayer>();
        mark = host.Get("mark");
        events = host.Get("Player").Get<FileProbe>().Events;
    }

    public void Dispose() => host.Dispose();

    [Fact]
    public void A_clip_changes_numbers_gradually_and_other_values_at_once()
    {
        Assert.Equal("In", player.Current);
        Assert.Equal(0, player.Time);
        Assert.Equal(3, mark.Scale.X);
        Assert.False(mark.Active);

        // 0.1 seconds
        host.RunFrames(6);
        Assert.Equal(2, mark.Scale.X, 0.001f);
        Assert.Equal(0.5f, mark.Get<Sprite>().Alpha, 0.001f);
        Assert.True(mark.Active);
        Assert.Equal("", mark.Get<Sprite>().SpriteName);

        host.RunFrames(6);
        Assert.Equal(1, mark.Scale.X);
        Assert.Equal("stamp", mark.Get<Sprite>().SpriteName);
    }

    [Fact]
    public void A_clip_raises_each_event_once_at_its_time()
    {
        Assert.Equal(["start"], events);
        host.RunFrames(11);
        Assert.Equal(["start"], events);
        host.RunFrames();
        Assert.Equal(["start", "stamped"], events);

        host.RunFrames(40);
        Assert.False(player.IsPlaying);
        Assert.Equal(1, player.NormalizedTime);
        Assert.Equal(["start", "stamped"], events);
    }

    [Fact]
    public void Setting_the_time_of_a_finished_clip_shows_that_position()
    {
        host.RunFrames(60);

        player.Time = 0.1f;

        Assert.Equal(0.1f, player.Time);
        Assert.Equal(2, mark.Scale.X, 0.001f);
        Assert.Equal("", mark.Get<Sprite>().SpriteName);
    }

    [Fact]
    public void A_looping_clip_raises_its_events_in_each_round()
    {
        Assert.True(player.Play("Turn"));
        // Two and a half rounds. The event is in the middle of each.
        host.RunFrames(150);

        Assert.Equal(2.5f, player.NormalizedTime, 0.001f);
        Assert.Equal(180, mark.Angles.Z, 0.001f);
        Assert.Equal(["start", "turned", "turned", "turned"], events);
    }

    [Fact]
    public void A_stopped_clip_can_be_played_again()
    {
        host.RunFrames(3);

        player.Stop();
        player.Play("In");
        host.RunFrames(6);

        Assert.Equal(2, mark.Scale.X, 0.001f);
    }

    [Fact]
    public void Play_returns_false_for_an_unknown_clip() => Assert.False(player.Play("Nothing"));
}
