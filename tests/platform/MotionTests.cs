using System.Collections;
using System.Numerics;

namespace Velmira.Tests;

public class MotionTests
{
    [Fact]
    public void A_tween_and_a_wait_of_the_same_length_end_in_the_same_frame()
    {
        using var host = new TestHost();
        var target = new SceneObject("target") { Position = new(5, 0, 0) };
        var positions = new List<float>();
        int waitEnd = 0, tweenEnd = 0;
        host.RunFrames();
        target.Add<Recorder>().StartRoutine(MoveAndWait());
        int start = Clock.Frame;
        for (int i = 0; i < 13; i++)
        {
            positions.Add(MathF.Round(target.Position.X, 3));
            host.RunFrames();
        }

        Assert.Equal([5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17], positions);
        Assert.Equal((start + 12, start + 12), (waitEnd, tweenEnd));
        Assert.False(target.Get<TweenPosition>().Enabled);

        IEnumerator MoveAndWait()
        {
            var tween = TweenPosition.Begin(target, 0.2f, new(17, 0, 0));
            tween.Finished.Add(() => tweenEnd = Clock.Frame);
            yield return Wait.Seconds(0.2f);
            waitEnd = Clock.Frame;
        }
    }

    [Fact]
    public void A_tween_waits_for_its_delay_and_pauses_while_hidden()
    {
        using var host = new TestHost();
        var target = new SceneObject("target");
        var tween = AddScaleTween(target);
        host.RunFrames(6);
        Assert.Equal(1, target.Scale.X);
        host.RunFrames(3);
        Assert.Equal(2, target.Scale.X, 0.001f);
        target.SetActive(false);
        host.RunFrames(20);
        target.SetActive(true);
        Assert.Equal(2, target.Scale.X, 0.001f);
        host.RunFrames(3);
        Assert.Equal((3, false), (target.Scale.X, tween.Enabled));
    }

    [Fact]
    public void A_tween_can_run_backward_and_forward()
    {
        using var host = new TestHost();
        var target = new SceneObject("target");
        var tween = AddScaleTween(target);
        host.RunFrames(20);

        tween.PlayReverse();
        host.RunFrames(3);
        Assert.Equal(2, target.Scale.X, 0.001f);
        host.RunFrames(3);
        Assert.Equal((1, false), (target.Scale.X, tween.Enabled));

        // The second call to PlayForward doesn't restart the tween, because it is already at its end.
        tween.PlayForward();
        host.RunFrames(20);
        tween.PlayForward();
        host.RunFrames();
        Assert.Equal((3, false), (target.Scale.X, tween.Enabled));
        tween.ResetToBeginning();
        Assert.Equal((1, false), (target.Scale.X, tween.Enabled));

        // Begin reuses the object's tween, but without its delay.
        tween = TweenScale.Begin(target, 0.1f, new(3, 3, 3));
        host.RunFrames(3);
        Assert.Equal(2, target.Scale.X, 0.001f);
        tween.Finished.Add(tween.Restart);
        host.RunFrames(6);
        Assert.True(tween.Enabled, "The callback must be able to restart the tween.");
    }

    [Fact]
    public void A_tween_with_EachTime_restarts_whenever_its_object_is_shown()
    {
        using var host = new TestHost();
        var target = new SceneObject("target");
        target.Add<Sprite>();
        var tween = target.Add<TweenAlpha>();
        tween.From = 0;
        tween.Duration = 0.1f;
        tween.EachTime = true;
        AssertFadesIn();

        Hide();
        Assert.Equal(1, tween.Value);
        target.SetActive(true);
        Assert.Equal(0, tween.Value);
        AssertFadesIn();

        // Another tween shows the object while this frame's tweens are being updated.
        Hide();
        TweenScale.Begin(new SceneObject("opener"), 0, Vector3.One).Finished.Add(() => target.SetActive(true));
        host.RunFrames();
        Assert.Equal(0, tween.Value);
        AssertFadesIn();

        // Hiding and showing the object within one frame doesn't restart the tween.
        target.SetActive(false);
        target.SetActive(true);
        host.RunFrames(3);
        Assert.Equal(1, tween.Value, 0.0005f);
        host.RunFrames(3);
        Assert.Equal(1, tween.Value);

        void Hide()
        {
            target.SetActive(false);
            host.RunFrames();
        }

        void AssertFadesIn()
        {
            host.RunFrames(3);
            Assert.Equal(0.5f, tween.Value, 0.0005f);
            host.RunFrames(3);
            Assert.Equal(1, tween.Value);
        }
    }

    [Fact]
    public void Time_scale_0_pauses_waits_and_all_tweens_except_real_time_ones()
    {
        using var host = new TestHost();
        var scaled = TweenPosition.Begin(new SceneObject("scaled"), 1, new(60, 0, 0));
        var real = TweenPosition.Begin(new SceneObject("real"), 1, new(60, 0, 0));
        real.RealTime = true;
        real.Style = Style.PingPong;
        int waitedSeconds = 0;
        real.StartRoutine(WaitTwoSeconds());
        Clock.Scale = 0;
        host.RunFrames(90);
        Assert.Equal(0, waitedSeconds);
        Assert.Equal((0, 30), (scaled.Self.Position.X, MathF.Round(real.Self.Position.X, 3)));
        Clock.Scale = 1;
        host.RunFrames(125);
        Assert.Equal(2, waitedSeconds);

        IEnumerator WaitTwoSeconds()
        {
            for (; waitedSeconds < 2; waitedSeconds++)
                yield return Wait.Seconds(1);
        }
    }

    [Fact]
    public void A_clip_interpolates_numbers_changes_names_and_raises_events()
    {
        using var host = new TestHost("TestClip");
        var player = host.Get("Player").Get<AnimPlayer>();
        var mark = host.Get("mark");
        var events = host.Get("Player").Get<FileProbe>().Events;
        Assert.Equal(("In", 0f, false, 3f), (player.Current, player.Time, mark.Active, mark.Scale.X));
        Assert.Equal(["start"], events);
        host.RunFrames(6);
        Assert.Equal((2, 0.5f), (MathF.Round(mark.Scale.X, 3), MathF.Round(mark.Get<Sprite>().Alpha, 3)));
        Assert.Equal((true, "", 1), (mark.Active, mark.Get<Sprite>().SpriteName, events.Count));
        host.RunFrames(6);
        Assert.Equal((1, "stamp"), (mark.Scale.X, mark.Get<Sprite>().SpriteName));
        Assert.Equal(["start", "stamped"], events);
        host.RunFrames(40);
        Assert.Equal((1f, false, 2), (player.NormalizedTime, player.IsPlaying, events.Count));

        player.Time = 0.1f;
        Assert.Equal((0.1f, 2, ""), (player.Time, MathF.Round(mark.Scale.X, 3), mark.Get<Sprite>().SpriteName));
        Assert.False(player.Play("Nothing"));
        Assert.True(player.Play("Turn"));
        host.RunFrames(150);
        Assert.Equal((2.5f, 180f), (MathF.Round(player.NormalizedTime, 3), MathF.Round(mark.Angles.Z, 3)));
        Assert.Equal(3, events.Count(static name => name == "turned"));

        player.Stop();
        player.Play("In");
        host.RunFrames(6);
        Assert.Equal(2, mark.Scale.X, 0.001f);
    }

    /// <summary>Adds a tween that waits for six frames and then scales an object from 1 to 3 in another six.</summary>
    static TweenScale AddScaleTween(SceneObject target)
    {
        var tween = target.Add<TweenScale>();
        tween.From = Vector3.One;
        tween.To = new(3, 3, 3);
        tween.Delay = 0.1f;
        tween.Duration = 0.1f;
        return tween;
    }
}
