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
            // The first host remembers the initial values of all static fields.
        }

        kx_ScreenAdjust.UiScreenAdjust = false;
        Prefs.Set("left", "behind");
        Prefs.Save();

        using var host = new TestHost();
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
        bool hasOldResponse = false;
        using (new TestHost { HoldResponses = true })
        {
            Http.Get(server.Address).Then(_ => hasOldResponse = true);
        }

        using var host = new TestHost();
        host.RunFrames(5);

        Assert.False(hasOldResponse);
    }

    [Fact]
    public void Tap_reports_why_an_object_cannot_be_tapped()
    {
        using var host = new TestHost("Demo");
        Assert.Throws<ArgumentException>(() => host.Tap("Nothing"));
        AssertTapFails("Stamp", "hidden");
        AssertTapFails("Title", "no collider");

        var button = host.Get("Play");
        button.Get<Collider>().Enabled = false;
        AssertTapFails("Play", "disabled");
        button.Get<Collider>().Enabled = true;

        var cover = new SceneObject("Cover");
        cover.SetParent(host.Get("Ui"));
        var collider = cover.Add<Collider>();
        collider.Size = new Vector2(Screen.Width, Screen.Height);
        collider.Depth = 9;
        host.RunFrames();
        AssertTapFails("Play", "Cover");

        void AssertTapFails(string path, string reason) =>
            Assert.Contains(reason, Assert.Throws<InvalidOperationException>(() => host.Tap(path)).Message);
    }

    [Fact]
    public void A_long_frame_runs_as_many_fixed_steps_as_fit()
    {
        using var host = new TestHost();
        var counter = new SceneObject("counter").Add<FixedCounter>();
        host.RunFrames();
        Assert.Equal(1, counter.Steps);

        // 0.1 seconds are six steps of 1/60 second.
        host.Step(0.1f);

        Assert.Equal(1 + 6, counter.Steps);
        Assert.Equal(0.1f, Clock.Delta);
    }

    sealed class FixedCounter : Component
    {
        public int Steps;

        protected override void OnFixedStep() => Steps++;
    }
}
