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
        bool late = false;
        using (new TestHost { HoldResponses = true })
        {
            Http.Get(server.Address).Then(_ => late = true);
        }
        using var host = new TestHost { HoldResponses = true };
        var transfer = Http.Get(server.Address);
        host.Frames(5);
        Assert.False(transfer.Done);
        host.HoldResponses = false;
        host.Frames();
        Assert.True(transfer.Done && !late);
    }

    [Fact]
    public void Tap_reports_why_an_object_cannot_be_tapped()
    {
        using var host = new TestHost("Demo");
        void Fails(string path, string reason) =>
            Assert.Contains(reason, Assert.Throws<InvalidOperationException>(() => host.Tap(path)).Message);

        Fails("Stamp", "hidden");
        Fails("Title", "no collider");
        host.Get("Play").Get<Collider>().Enabled = false;
        Fails("Play", "disabled");
        var cover = new SceneObject("Cover") { Position = new Vector3(0, 410, 0) };
        (cover.Add<Collider>().Size, cover.Get<Collider>().Depth) = (new(640, 300), 9);
        cover.SetParent(host.Get("Ui"));
        host.Frames();
        host.Get("Play").Get<Collider>().Enabled = true;
        Fails("Play", "Cover");
        Assert.Throws<ArgumentException>(() => host.Get("Nothing"));
    }

    [Fact]
    public void A_long_step_runs_as_many_fixed_steps_as_fit()
    {
        using var host = new TestHost();
        var counter = new SceneObject("counter").Add<FixedCounter>();
        host.Frames();
        host.Step(0.1f);
        Assert.Equal((7, 0.1f), (counter.Steps, Clock.Delta));
    }

    sealed class FixedCounter : Component
    {
        public int Steps;

        protected override void OnFixedStep() => Steps++;
    }
}
