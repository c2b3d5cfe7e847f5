using System.Collections;
using System.Numerics;

namespace Velmira.Tests;

public class LifecycleTests
{
    public LifecycleTests() => Recorder.Calls.Clear();

    [Fact]
    public void Hooks_run_in_tree_order_but_not_before_an_object_is_shown()
    {
        using var host = new TestHost("TestLifecycle");
        Assert.Equal(
            "A.create B.create Off.create Early.create A.enable B.enable Early.enable "
            + "A.start B.start Early.start Early.frame A.frame B.frame Early.late A.late B.late",
            Recorder.TakeCalls());

        host.Get("Hidden").SetActive(true);
        Assert.Equal("Hidden.create Hidden.enable", Recorder.TakeCalls());
        host.Get("Off").Get<Recorder>().Enabled = true;
        host.Get("Early").SetActive(false);
        Assert.Equal("Off.enable Early.disable", Recorder.TakeCalls());
        host.RunFrames();
        Assert.StartsWith("Hidden.start Off.start A.frame B.frame Off.frame Hidden.frame", Recorder.TakeCalls());
    }

    [Fact]
    public void A_destroyed_object_leaves_the_scene_immediately_and_equals_null_after_its_hooks()
    {
        using var host = new TestHost("TestLifecycle");
        var parent = host.Get("A");
        var child = parent.FindChild("B").Get<Recorder>();
        Recorder.TakeCalls();
        parent.End();
        Assert.True(SceneObject.Find("B") == null);
        Assert.True(parent != null && child != null);
        Assert.Equal("", Recorder.TakeCalls());
        host.RunFrames();
        Assert.Equal("Early.frame Early.late A.disable A.end B.disable B.end", Recorder.TakeCalls());
        Assert.True(parent == null && child == null);
    }

    [Fact]
    public void Loading_a_scene_destroys_all_objects_that_are_not_kept()
    {
        using var host = new TestHost("TestLifecycle");
        host.Get("A/B").SetParent(null);
        host.Get("B").Keep();
        var replacedScene = Scenes.Load("TestLifecycle")!;
        var scene = Scenes.Load("TestEmpty")!;
        Assert.True(replacedScene.Done, "Otherwise, routines would wait for this scene forever.");
        Assert.Equal("TestLifecycle", Scenes.Active);
        host.RunFrames();
        Assert.True(scene.Done && Scenes.Active == "TestEmpty");
        Assert.True(SceneObject.Find("A") == null && SceneObject.Find("B") != null);

        var additiveScene = Scenes.LoadAdditive("TestLifecycle")!;
        Assert.Empty(additiveScene.Roots);
        host.RunFrames();
        Assert.Equal(["A", "Off", "Early"], additiveScene.Roots.Select(static root => root.Name));
        Assert.Equal("TestEmpty", Scenes.Active);
        host.AllowErrors = true;
        Assert.Null(Scenes.Load("Nowhere"));
    }

    [Fact]
    public void Waits_end_on_the_exact_frame()
    {
        using var host = new TestHost();
        var owner = new SceneObject("owner").Add<Recorder>();
        var steps = new List<(string Name, int Frame)>();
        int start = Clock.Frame;
        var routine = owner.StartRoutine(Outer());
        host.RunFrames(16);
        Assert.Equal(
            [("start", 0), ("inner routine", 0), ("after 0.2 s", 12), ("next frame", 13), ("after 0 s", 14), ("frame end", 14)], steps);
        Assert.True(routine.Done);

        IEnumerator Outer()
        {
            Record("start");
            yield return Inner();
            Record("after 0.2 s");
            yield return null;
            Record("next frame");
            yield return Wait.Seconds(0);
            Record("after 0 s");
            yield return Wait.FrameEnd;
            Record("frame end");
        }

        IEnumerator Inner()
        {
            Record("inner routine");
            yield return Wait.Seconds(0.2f);
        }

        void Record(string name) => steps.Add((name, Clock.Frame - start));
    }

    [Fact]
    public void Hiding_an_object_stops_its_routines_but_disabling_the_component_does_not()
    {
        using var host = new TestHost();
        var owner = new SceneObject("owner").Add<Recorder>();
        int count = 0;
        var routine = owner.StartRoutine(CountFrames());
        owner.Enabled = false;
        host.RunFrames(2);
        Assert.Equal(3, count);

        owner.Self.SetActive(false);
        owner.Self.SetActive(true);
        host.RunFrames(2);
        Assert.Equal((true, 3), (routine.Done, count));

        // On a hidden object, a routine ends without running.
        owner.Self.SetActive(false);
        routine = owner.StartRoutine(CountFrames());
        Assert.Equal((true, 3), (routine.Done, count));

        IEnumerator CountFrames()
        {
            while (true)
            {
                count++;
                yield return null;
            }
        }
    }

    [Fact]
    public void An_exception_aborts_only_one_hook_and_fails_the_test()
    {
        using var host = new TestHost();
        new SceneObject("bad").Add<Thrower>();
        var recorder = new SceneObject("good").Add<Recorder>();
        Recorder.TakeCalls();
        var error = Assert.Throws<InvalidOperationException>(() => host.RunFrames());
        Assert.Contains("bad: ", error.Message);
        Assert.Contains("good.late", Recorder.TakeCalls());
        host.AllowErrors = true;
    }

    [Fact]
    public void Objects_move_with_their_parent_and_can_keep_their_world_position()
    {
        using var host = new TestHost();
        var outer = new SceneObject("outer") { Position = new(100, 50, 0), Scale = new(2, 2, 1), Angles = new(0, 0, 90) };
        var inner = new SceneObject("inner") { Position = new(10, 0, 0) };
        inner.SetParent(outer);
        AssertNear(new(100, 70, 0), inner.WorldPosition);
        inner.SetParent(null, keepWorld: true);
        AssertNear(new(100, 70, 0), inner.Position);
        AssertNear(new(2, 2, 1), inner.Scale);
        inner.SetParent(outer, keepWorld: true);
        AssertNear(new(10, 0, 0), inner.Position);
        outer.Position = Vector3.Zero;
        AssertNear(new(0, 20, 0), inner.WorldPosition);
    }

    static void AssertNear(Vector3 expected, Vector3 actual) =>
        Assert.True(Vector3.Distance(expected, actual) < 0.001f, $"{actual} is not {expected}");

    sealed class Thrower : Component
    {
        protected override void OnFrame() => throw new InvalidDataException("on purpose");
    }
}
