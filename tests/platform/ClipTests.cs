namespace Velmira.Tests;

/// <summary>
/// Plays the clips in <c>tests/content/Scenes/TestClip.xml</c>. "In" starts automatically. In 0.2 seconds, it shrinks
/// the object "mark" from scale 3 to 1 and makes it opaque. The object is hidden for the first 0.05 seconds, and its
/// sprite changes to "stamp" at the end. "Turn" is a loop that rotates the object once per second.
/// </summary>
public sealed class ClipTests : IDisposable
{
    /// <summary>Number of frames in which "In" changes the object (0.2 seconds).</summary>
    const int InFrames = 12;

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
    public void The_first_frame_shows_the_beginning_of_the_first_clip()
    {
        Assert.Equal("In", player.Current);
        Assert.Equal(0, player.Time);
        Assert.Equal(3, mark.Scale.X);
        Assert.False(mark.Active);
    }

    [Fact]
    public void A_clip_changes_numbers_gradually_and_other_values_at_once()
    {
        host.RunFrames(InFrames / 2);
        Assert.Equal(2, mark.Scale.X, 0.001f);
        Assert.Equal(0.5f, mark.Get<Sprite>().Alpha, 0.001f);
        Assert.True(mark.Active);
        Assert.Equal("", mark.Get<Sprite>().SpriteName);

        host.RunFrames(InFrames / 2);
        Assert.Equal(1, mark.Scale.X);
        Assert.Equal("stamp", mark.Get<Sprite>().SpriteName);
    }

    /// <summary>"In" has one event at its beginning and one after 0.2 seconds.</summary>
    [Fact]
    public void A_clip_raises_each_event_once_at_its_time()
    {
        host.RunFrames(InFrames - 1);
        Assert.Equal(["start"], events);
        host.RunFrames();
        Assert.Equal(["start", "stamped"], events);

        host.RunUntil(() => !player.IsPlaying);
        Assert.Equal(1, player.NormalizedTime);
        Assert.Equal(["start", "stamped"], events);
    }

    [Fact]
    public void Setting_the_time_of_a_finished_clip_shows_that_position()
    {
        host.RunUntil(() => !player.IsPlaying);

        player.Time = 0.1f;

        Assert.Equal(0.1f, player.Time);
        Assert.Equal(2, mark.Scale.X, 0.001f);
        Assert.Equal("", mark.Get<Sprite>().SpriteName);
    }

    [Fact]
    public void A_looping_clip_repeats_its_movement_and_its_events()
    {
        events.Clear();

        Assert.True(player.Play("Turn"));
        // Two and a half rounds of one second each
        host.RunFrames(150);

        Assert.Equal(2.5f, player.NormalizedTime, 0.001f);
        Assert.Equal(180, mark.Angles.Z, 0.001f);
        // The clip raises its event in the middle of each round.
        Assert.Equal(["turned", "turned", "turned"], events);
    }

    [Fact]
    public void A_stopped_clip_can_be_played_from_the_beginning()
    {
        host.RunFrames(3);
        player.Stop();

        player.Play("In");

        host.RunFrames(InFrames / 2);
        Assert.Equal(2, mark.Scale.X, 0.001f);
    }

    [Fact]
    public void Play_returns_false_for_an_unknown_clip() => Assert.False(player.Play("Nothing"));
}
