namespace Velmira.Tests;

/// <summary>Plays the engine's demo scene by touch. Its balloon shows what the player has done.</summary>
public sealed class DemoTests : IDisposable
{
    readonly TestHost host = new("Demo");

    public void Dispose() => host.Dispose();

    [Fact]
    public void A_tapped_row_shows_its_number_and_a_stamp()
    {
        host.Tap(host.Get("Rows").Child(2));
        Assert.Equal("3番をえらんだよ", host.Text("Balloon"));

        // The stamp's clip adds an exclamation mark when the stamp touches the row. Then the stamp disappears.
        host.RunFrames(12);
        Assert.Equal("3番をえらんだよ！", host.Text("Balloon"));
        host.RunUntil(() => !host.Get("Stamp").IsShown, max: 60);
    }

    [Fact]
    public void Rows_outside_the_list_can_be_tapped_after_scrolling()
    {
        var view = host.Get("ListView");
        float top = view.Position.Y;
        var hiddenRow = host.Get("Rows").Child(30);
        Assert.Contains("outside", Assert.Throws<InvalidOperationException>(() => host.Tap(hiddenRow)).Message);

        string initialText = host.Text("Balloon");
        host.Drag(new(320, 400), new(320, 700));
        host.RunFrames(120);
        Assert.True(view.Position.Y < top - 280, $"The list has scrolled only from {top} to {view.Position.Y}.");
        Assert.Equal(initialText, host.Text("Balloon"));

        var row = Input.Pick(new(320, 500));
        host.Tap(row);
        Assert.Equal($"{row.Index + 1}番をえらんだよ", host.Text("Balloon"));
    }

    [Fact]
    public void A_tab_filters_the_rows()
    {
        var rows = host.Get("Rows");
        Assert.Equal(50, rows.Children.Count(static row => row.Active));

        // This tab shows every tenth row.
        host.Tap("TabFew");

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

        host.TapAt(new(320, 1100));
        Assert.Equal("ひなたさん、ようこそ！", host.Text("Balloon"));
    }

    [Fact]
    public void Music_advances_with_the_frames_and_can_be_paused()
    {
        Assert.Equal(["MENU"], host.PlayedClips);
        var music = host.Get("Main").Get<AudioSource>();

        float start = music.Time;
        host.RunFrames(60);
        Assert.Equal(start + 1, music.Time, 0.001f);

        host.Tap("Play");
        float pausedAt = music.Time;
        host.RunFrames(10);
        Assert.Equal(pausedAt, music.Time);
        Assert.False(music.IsPlaying);
    }
}
