using System.Numerics;

namespace Velmira.Tests;

public class TestHostTests
{
    [Fact]
    public void Each_host_resets_static_fields_and_preferences()
    {
        using (new TestHost())
        {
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
        bool hasOldResponse = false;
        using (new TestHost { HoldResponses = true })
        {
            Http.Get(server.Address).Then(_ => hasOldResponse = true);
        }

        using var host = new TestHost { HoldResponses = true };
        var transfer = Http.Get(server.Address);
        host.RunFrames(5);
        Assert.False(transfer.Done);
        host.HoldResponses = false;
        host.RunFrames();
        Assert.True(transfer.Done);
        Assert.False(hasOldResponse);
    }

    [Fact]
    public void Tap_reports_why_an_object_cannot_be_tapped()
    {
        using var host = new TestHost("Demo");
        AssertTapFails("Stamp", "hidden");
        AssertTapFails("Title", "no collider");
        host.Get("Play").Get<Collider>().Enabled = false;
        AssertTapFails("Play", "disabled");

        var cover = new SceneObject("Cover") { Position = new Vector3(0, 410, 0) };
        var collider = cover.Add<Collider>();
        collider.Size = new(640, 300);
        collider.Depth = 9;
        cover.SetParent(host.Get("Ui"));
        host.RunFrames();
        host.Get("Play").Get<Collider>().Enabled = true;
        AssertTapFails("Play", "Cover");
        Assert.Throws<ArgumentException>(() => host.Get("Nothing"));

        void AssertTapFails(string path, string reason) =>
            Assert.Contains(reason, Assert.Throws<InvalidOperationException>(() => host.Tap(path)).Message);
    }

    [Fact]
    public void A_long_step_runs_as_many_fixed_steps_as_fit()
    {
        using var host = new TestHost();
        var counter = new SceneObject("counter").Add<FixedCounter>();
        host.RunFrames();
        host.Step(0.1f);
        // One step in the first frame and six in the long one.
        Assert.Equal((7, 0.1f), (counter.Steps, Clock.Delta));
    }

    sealed class FixedCounter : Component
    {
        public int Steps;

        protected override void OnFixedStep() => Steps++;
    }
}
