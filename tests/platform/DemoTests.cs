namespace Velmira.Tests;

/// <summary>Plays the engine's demo scene by touch. Its balloon shows what the player has done.</summary>
public sealed class DemoTests : IDisposable
{
    readonly TestHost host = new("Demo");

    public void Dispose() => host.Dispose();

    [Fact]
    public void A_tapped_row_shows_its_number_and_a_stamp()
    {
        var thirdRow = host.Get("Rows").Child(2);

        host.Tap(thirdRow);
        Assert.Equal("3番をえらんだよ", host.Text("Balloon"));

        // The stamp falls for 0.2 seconds. When it touches the row, its clip adds an exclamation mark. Then the stamp
        // disappears.
        host.RunFrames(12);
        Assert.Equal("3番をえらんだよ！", host.Text("Balloon"));
        host.RunUntil(() => !host.Get("Stamp").IsShown, max: 60);
    }

    [Fact]
    public void A_row_outside_the_list_can_be_tapped_after_scrolling()
    {
        string initialText = host.Text("Balloon");
        var eighthRow = host.Get("Rows").Child(7);
        var error = Assert.Throws<InvalidOperationException>(() => host.Tap(eighthRow));
        Assert.Contains("outside", error.Message);

        // Move the list up by 300 units and wait until it has come to rest.
        host.Drag(from: new(320, 400), to: new(320, 700), frames: 60);
        host.RunFrames(120);
        Assert.Equal(initialText, host.Text("Balloon"));

        host.Tap(eighthRow);
        Assert.Equal("8番をえらんだよ", host.Text("Balloon"));
    }

    [Fact]
    public void A_tab_filters_the_rows()
    {
        var rows = host.Get("Rows");
        Assert.Equal(50, rows.Children.Count(static row => row.Active));

        host.Tap("TabFew");

        // This tab shows every tenth row.
        Assert.Equal(50 / 10, rows.Children.Count(static row => row.Active));
        Assert.False(host.Get("TabAll").Get<Toggle>().Value);
        Assert.True(host.Get("TabFew").Get<Toggle>().Value);
    }

    [Fact]
    public void A_typed_name_is_submitted_when_the_field_loses_focus()
    {
        string initialText = host.Text("Balloon");
        host.Type("Name", "ひなた");
        Assert.Equal("ひなた", host.Text("Name"));
        Assert.Equal(initialText, host.Text("Balloon"));

        // Tap the background.
        host.TapAt(new(320, 1100));
        Assert.Equal("ひなたさん、ようこそ！", host.Text("Balloon"));
    }

    [Fact]
    public void Music_advances_with_the_frames_and_can_be_paused()
    {
        var music = host.Get("Main").Get<AudioSource>();
        Assert.Equal(["MENU"], host.PlayedClips);

        float start = music.Time;
        host.RunFrames(60);
        Assert.Equal(start + 1, music.Time, 0.001f);

        // While music is playing, this button pauses it.
        host.Tap("Play");
        float pausedAt = music.Time;
        host.RunFrames(10);
        Assert.Equal(pausedAt, music.Time);
        Assert.False(music.IsPlaying);
    }

    [Fact]
    public void A_frame_of_tweens_music_and_a_list_allocates_nothing()
    {
        // This component creates a new text whenever the playback time changes.
        host.Get("Main").Get<Demo>().Enabled = false;
        // The first frames may allocate memory that later ones reuse.
        host.RunFrames(120);
        long allocatedBefore = GC.GetAllocatedBytesForCurrentThread();

        host.RunFrames(600);

        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - allocatedBefore);
    }
}
