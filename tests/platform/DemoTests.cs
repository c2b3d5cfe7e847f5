namespace Velmira.Tests;

/// <summary>Plays the engine's demo scene by touch.</summary>
public class DemoTests
{
    [Fact]
    public void Rows_can_be_tapped_and_scrolled()
    {
        using var host = new TestHost("Demo");
        var rows = host.Get("Rows");
        Assert.Equal(50, rows.ChildCount);
        host.Tap(rows.Child(2));
        Assert.Equal("3番をえらんだよ", host.Text("Balloon"));
        host.RunFrames(12);
        Assert.Equal("3番をえらんだよ！", host.Text("Balloon"));
        host.RunUntil(() => !host.Get("Stamp").IsShown, 60);

        Assert.Contains("outside", Assert.Throws<InvalidOperationException>(() => host.Tap(rows.Child(30))).Message);
        float top = host.Get("ListView").Position.Y;
        host.Drag(new(320, 400), new(320, 700));
        host.RunFrames(120);
        Assert.Equal("3番をえらんだよ！", host.Text("Balloon"));
        Assert.True(host.Get("ListView").Position.Y < top - 280);
        var row = Input.Pick(new(320, 500));
        host.Tap(row);
        Assert.Equal($"{row.Index + 1}番をえらんだよ", host.Text("Balloon"));

        host.Tap("TabFew");
        Assert.Equal(5, rows.Children.Count(static row => row.Active));
        Assert.False(host.Get("TabAll").Get<Toggle>().Value);
        Assert.True(host.Get("TabFew").Get<Toggle>().Value);
    }

    [Fact]
    public void A_typed_name_is_submitted_when_the_field_loses_focus()
    {
        using var host = new TestHost("Demo");
        host.Type("Name", "ひなた");
        Assert.Equal(("ひなた", "行をタップしてね"), (host.Text("Name"), host.Text("Balloon")));
        host.TapAt(new(320, 1100));
        Assert.Equal("ひなたさん、ようこそ！", host.Text("Balloon"));
    }

    [Fact]
    public void Music_advances_with_the_frames_and_can_be_paused()
    {
        using var host = new TestHost("Demo");
        Assert.Equal(["MENU"], host.PlayedClips);
        var music = host.Get("Main").Get<AudioSource>();
        float start = music.Time;
        host.RunFrames(60);
        Assert.Equal(start + 1, music.Time, 0.001f);
        host.Tap("Play");
        float paused = music.Time;
        host.RunFrames(10);
        Assert.Equal((paused, false), (music.Time, music.IsPlaying));
    }
}
