using System.Numerics;

namespace Velmira.Tests;

/// <summary>Tests the class that runs the game in all other tests.</summary>
public class TestHostTests
{
    [Fact]
    public void Each_host_resets_static_fields_and_preferences()
    {
        using (new TestHost())
        {
            Assert.True(kx_ScreenAdjust.UiScreenAdjust);
            kx_ScreenAdjust.UiScreenAdjust = false;
            Prefs.Set("left", "behind");
            Prefs.Save();
        }

        using var nextHost = new TestHost();

        Assert.True(kx_ScreenAdjust.UiScreenAdjust);
        Assert.False(Prefs.Has("left"));
    }

    [Fact]
    public void A_request_takes_one_frame_unless_its_response_is_held_back()
    {
        using var server = new TestWebServer(static _ => (200, "ok"));
        using var host = new TestHost { HoldResponses = true };
        var transfer = Http.Get(server.Address);

        host.RunFrames(5);
        Assert.False(transfer.Done);

        host.HoldResponses = false;
        host.RunFrames();
        Assert.True(transfer.Done);
    }

    [Fact]
    public void Responses_to_requests_from_an_earlier_host_are_discarded()
    {
        using var server = new TestWebServer(static _ => (200, "ok"));
        bool wasCalledBack = false;
        using (new TestHost { HoldResponses = true })
        {
            // The response arrives, but the host holds it back.
            Http.Get(server.Address).Then(_ => wasCalledBack = true);
            Assert.True(Transfer.WaitForAll(TimeSpan.FromMinutes(1)), "The server didn't respond.");
        }

        using var nextHost = new TestHost();
        nextHost.RunFrames(5);

        Assert.False(wasCalledBack);
    }

    [Theory]
    [InlineData("Stamp", "hidden")]
    [InlineData("Title", "no collider")]
    [InlineData("Play", "disabled")]
    [InlineData("Quit", "Cover")]
    public void Tap_reports_why_an_object_cannot_be_tapped(string path, string reason)
    {
        using var host = new TestHost("Demo");
        host.Get("Play").Get<Collider>().Enabled = false;
        PutCoverOver(host.Get("Quit"));
        host.RunFrames();

        var error = Assert.Throws<InvalidOperationException>(() => host.Tap(path));

        Assert.Contains(reason, error.Message);
    }

    [Fact]
    public void Tapping_an_object_that_does_not_exist_throws()
    {
        using var host = new TestHost();
        Assert.Throws<ArgumentException>(() => host.Tap("Nothing"));
    }

    [Fact]
    public void A_long_frame_runs_as_many_fixed_steps_as_fit()
    {
        using var host = new TestHost();
        var counter = new SceneObject("counter").Add<FixedCounter>();

        host.Step(0.1f);

        // A fixed step is 1/60 of a second.
        Assert.Equal(6, counter.Steps);
        Assert.Equal(0.1f, Clock.Delta);
    }

    /// <summary>Adds the object "Cover" in front of a button. Its collider is larger than the button.</summary>
    static void PutCoverOver(SceneObject button)
    {
        var cover = new SceneObject("Cover");
        cover.SetParent(button);
        var collider = cover.Add<Collider>();
        collider.Size = new Vector2(Screen.Width, Screen.Height);
        collider.Depth = 9;
    }

    sealed class FixedCounter : Component
    {
        public int Steps;

        protected override void OnFixedStep() => Steps++;
    }
}
