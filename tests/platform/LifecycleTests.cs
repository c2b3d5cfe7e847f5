using System.Collections;
using System.Numerics;

namespace Velmira.Tests;

/// <summary>
/// The scene TestLifecycle has a recorder on each object. "A" has the children "B" and "Hidden", which is hidden. On
/// "Off", the recorder is disabled. "Early" is the last object, but its step order makes it the first in each frame.
/// </summary>
public sealed class LifecycleTests : IDisposable
{
    readonly TestHost host;
    int frameCount;

    public LifecycleTests()
    {
        Recorder.Clear();
        host = new TestHost("TestLifecycle");
    }

    public void Dispose() => host.Dispose();

    [Fact]
    public void Hooks_run_in_tree_order_but_not_on_hidden_objects()
    {
        Assert.Equal(
            [
                "A.create", "B.create", "Off.create", "Early.create",
                "A.enable", "B.enable", "Early.enable",
                "A.start", "B.start", "Early.start",
                // "Early" is last in the tree, but its step order makes it the first in each frame.
                "Early.frame", "A.frame", "B.frame",
                "Early.late", "A.late", "B.late",
            ],
            Recorder.TakeCalls());
    }

    [Fact]
    public void Showing_enabling_disabling_and_hiding_run_hooks_immediately()
    {
        Recorder.Clear();

        host.Get("Hidden").SetActive(true);
        Assert.Equal(["Hidden.create", "Hidden.enable"], Recorder.TakeCalls());

        host.Get("Off").Get<Recorder>().Enabled = true;
        Assert.Equal(["Off.enable"], Recorder.TakeCalls());

        host.Get("A").Get<Recorder>().Enabled = false;
        Assert.Equal(["A.disable"], Recorder.TakeCalls());

        host.Get("Early").SetActive(false);
        Assert.Equal(["Early.disable"], Recorder.TakeCalls());
    }

    [Fact]
    public void Components_that_are_enabled_later_start_in_the_next_frame()
    {
        host.Get("Hidden").SetActive(true);
        host.Get("Off").Get<Recorder>().Enabled = true;
        Recorder.Clear();

        host.RunFrames();

        // Components start in the order in which they were enabled. The other steps use the order of creation, and the
        // component on "Hidden" was created last, when its object was shown.
        Assert.Equal(
            [
                "Hidden.start", "Off.start",
                "Early.frame", "A.frame", "B.frame", "Off.frame", "Hidden.frame",
                "Early.late", "A.late", "B.late", "Off.late", "Hidden.late",
            ],
            Recorder.TakeCalls());
    }

    [Fact]
    public void A_destroyed_object_leaves_the_scene_immediately_and_equals_null_after_the_frame()
    {
        var parent = host.Get("A");
        var childComponent = host.Get("B").Get<Recorder>();

        parent.End();
        Assert.True(SceneObject.Find("B") == null);
        Assert.True(parent != null);
        Assert.True(childComponent != null);

        host.RunFrames();
        Assert.True(parent == null);
        Assert.True(childComponent == null);
    }

    [Fact]
    public void A_destroyed_object_runs_its_last_hooks_after_the_frame()
    {
        Recorder.Clear();

        host.Get("A").End();
        Assert.Empty(Recorder.TakeCalls());

        host.RunFrames();
        Assert.Equal(["Early.frame", "Early.late", "A.disable", "A.end", "B.disable", "B.end"], Recorder.TakeCalls());
    }

    [Fact]
    public void Loading_a_scene_destroys_all_objects_that_are_not_kept()
    {
        // Keep applies to the whole tree, so remove "B" from "A" first.
        host.Get("B").SetParent(null);
        host.Get("B").Keep();

        var scene = Scenes.Load("TestEmpty")!;
        Assert.Equal("TestLifecycle", Scenes.Active);

        host.RunFrames();
        Assert.True(scene.Done);
        Assert.Equal("TestEmpty", Scenes.Active);
        Assert.True(SceneObject.Find("A") == null);
        Assert.True(SceneObject.Find("B") != null);
    }

    [Fact]
    public void Only_the_last_scene_requested_in_a_frame_is_loaded()
    {
        var replacedScene = Scenes.Load("TestClip")!;
        Scenes.Load("TestEmpty");
        Assert.True(replacedScene.Done, "Otherwise, routines would wait for this scene forever.");

        host.RunFrames();
        Assert.Equal("TestEmpty", Scenes.Active);
        Assert.Null(Scenes.Get("TestClip"));
    }

    [Fact]
    public void An_additive_scene_is_loaded_after_the_frame_and_does_not_become_active()
    {
        Scenes.Load("TestEmpty");
        host.RunFrames();

        var scene = Scenes.LoadAdditive("TestLifecycle")!;
        Assert.Empty(scene.Roots);

        host.RunFrames();
        Assert.Equal(["A", "Off", "Early"], scene.Roots.Select(static root => root.Name));
        Assert.Equal("TestEmpty", Scenes.Active);
    }

    [Fact]
    public void Loading_an_unknown_scene_returns_null()
    {
        host.AllowErrors = true;
        Assert.Null(Scenes.Load("Nowhere"));
    }

    [Fact]
    public void Waits_end_on_the_exact_frame()
    {
        var owner = new SceneObject("owner").Add<Recorder>();
        var steps = new List<(string Name, int Frame)>();
        int startFrame = Clock.Frame;

        var routine = owner.StartRoutine(Outer());
        host.RunFrames(16);

        // 0.2 seconds are 12 frames. Waiting for 0 seconds takes one frame.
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

        void Record(string name) => steps.Add((name, Clock.Frame - startFrame));
    }

    [Fact]
    public void Disabling_a_component_does_not_stop_its_routines()
    {
        var owner = new SceneObject("owner").Add<Recorder>();
        owner.StartRoutine(CountFrames());

        owner.Enabled = false;
        host.RunFrames(2);

        // The routine counts once when it starts, then once per frame.
        Assert.Equal(1 + 2, frameCount);
    }

    [Fact]
    public void Hiding_an_object_ends_its_routines_even_if_it_is_shown_again()
    {
        var owner = new SceneObject("owner").Add<Recorder>();
        var routine = owner.StartRoutine(CountFrames());
        Assert.Equal(1, frameCount);

        owner.Self.SetActive(false);
        Assert.True(routine.Done);

        owner.Self.SetActive(true);
        host.RunFrames(2);
        Assert.Equal(1, frameCount);
    }

    [Fact]
    public void A_routine_does_not_run_on_a_hidden_object()
    {
        var owner = new SceneObject("owner").Add<Recorder>();
        owner.Self.SetActive(false);

        var routine = owner.StartRoutine(CountFrames());

        Assert.True(routine.Done);
        Assert.Equal(0, frameCount);
    }

    [Fact]
    public void An_exception_aborts_only_one_hook_and_fails_the_test()
    {
        new SceneObject("bad").Add<Thrower>();
        new SceneObject("good").Add<Recorder>();

        var testFailure = Assert.Throws<InvalidOperationException>(() => host.RunFrames());

        Assert.Contains("bad: ", testFailure.Message);
        Assert.Contains("good.late", Recorder.TakeCalls());
    }

    [Fact]
    public void An_object_moves_with_its_parent()
    {
        var parent = new SceneObject("parent") { Position = new(100, 50, 0), Scale = new(2, 2, 1), Angles = new(0, 0, 90) };
        var child = new SceneObject("child") { Position = new(10, 0, 0) };

        // In the scaled and rotated parent, 10 units to the right become 20 units up.
        child.SetParent(parent);
        AssertNear(new(100, 50 + 20, 0), child.WorldPosition);

        parent.Position = Vector3.Zero;
        AssertNear(new(0, 20, 0), child.WorldPosition);
    }

    [Fact]
    public void An_object_can_keep_its_world_position_and_scale_when_its_parent_changes()
    {
        var parent = new SceneObject("parent") { Position = new(100, 50, 0), Scale = new(2, 2, 1), Angles = new(0, 0, 90) };
        var child = new SceneObject("child") { Position = new(10, 0, 0) };
        child.SetParent(parent);
        var worldPosition = child.WorldPosition;

        child.SetParent(null, keepWorld: true);
        AssertNear(worldPosition, child.Position);
        AssertNear(parent.Scale, child.Scale);

        child.SetParent(parent, keepWorld: true);
        AssertNear(new(10, 0, 0), child.Position);
        AssertNear(Vector3.One, child.Scale);
    }

    /// <summary>A routine that never ends and counts its frames.</summary>
    IEnumerator CountFrames()
    {
        while (true)
        {
            frameCount++;
            yield return null;
        }
    }

    static void AssertNear(Vector3 expected, Vector3 actual) =>
        Assert.True(Vector3.Distance(expected, actual) < 0.001f, $"{actual} is not {expected}");

    sealed class Thrower : Component
    {
        protected override void OnFrame() => throw new InvalidDataException("on purpose");
    }
}
