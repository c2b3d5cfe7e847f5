using System.Collections;
using System.Numerics;

namespace Velmira.Tests;

/// <summary>Tests tweens. There are 60 frames per second, so 0.1 seconds are six frames.</summary>
public sealed class MotionTests : IDisposable
{
    readonly TestHost host = new();
    readonly SceneObject target = new("target");

    public void Dispose() => host.Dispose();

    [Fact]
    public void A_tween_and_a_wait_of_the_same_length_end_in_the_same_frame()
    {
        const float Seconds = 0.2f;
        const int Frames = 12, StartX = 5;
        target.Position = new(StartX, 0, 0);
        int waitEnd = 0, tweenEnd = 0;
        host.RunFrames();

        int start = Clock.Frame;
        target.Add<Recorder>().StartRoutine(MoveAndWait());
        for (int frame = 0; frame <= Frames; frame++)
        {
            // The object moves by one unit per frame.
            Assert.Equal(StartX + frame, target.Position.X, 0.001f);
            host.RunFrames();
        }

        Assert.Equal(start + Frames, waitEnd);
        Assert.Equal(start + Frames, tweenEnd);
        Assert.False(target.Get<TweenPosition>().Enabled);

        IEnumerator MoveAndWait()
        {
            var tween = TweenPosition.Begin(target, Seconds, new(StartX + Frames, 0, 0));
            tween.Finished.Add(() => tweenEnd = Clock.Frame);
            yield return Wait.Seconds(Seconds);
            waitEnd = Clock.Frame;
        }
    }

    [Fact]
    public void A_tween_waits_for_its_delay()
    {
        AddTweenFromScale1To3(delay: 0.1f);

        host.RunFrames(6);
        Assert.Equal(1, target.Scale.X);

        host.RunFrames(3);
        Assert.Equal(2, target.Scale.X, 0.001f);
    }

    [Fact]
    public void A_tween_pauses_while_its_object_is_hidden()
    {
        var tween = AddTweenFromScale1To3();
        host.RunFrames(3);

        target.SetActive(false);
        host.RunFrames(20);
        target.SetActive(true);
        Assert.Equal(2, target.Scale.X, 0.001f);

        host.RunFrames(3);
        Assert.Equal(3, target.Scale.X);
        Assert.False(tween.Enabled);
    }

    [Fact]
    public void A_finished_tween_can_run_backward_and_forward_again()
    {
        var tween = AddTweenFromScale1To3(delay: 0.1f);
        host.RunFrames(12);

        // The delay is before the beginning, so there is none on the way back.
        tween.PlayReverse();
        host.RunFrames(3);
        Assert.Equal(2, target.Scale.X, 0.001f);
        host.RunFrames(3);
        Assert.Equal(1, target.Scale.X);
        Assert.False(tween.Enabled);

        tween.PlayForward();
        host.RunFrames(12);
        Assert.Equal(3, target.Scale.X);
        Assert.False(tween.Enabled);
    }

    [Fact]
    public void A_finished_tween_stays_finished_when_played_forward_or_reset()
    {
        var tween = AddTweenFromScale1To3();
        host.RunFrames(6);

        tween.PlayForward();
        host.RunFrames();
        Assert.Equal(3, target.Scale.X);
        Assert.False(tween.Enabled);

        tween.ResetToBeginning();
        Assert.Equal(1, target.Scale.X);
        Assert.False(tween.Enabled);
    }

    [Fact]
    public void Begin_reuses_the_tween_of_the_object_but_not_its_delay()
    {
        var existing = AddTweenFromScale1To3(delay: 0.1f);

        var tween = TweenScale.Begin(target, 0.1f, new(3, 3, 3));
        host.RunFrames(3);

        Assert.Same(existing, tween);
        Assert.Equal(2, target.Scale.X, 0.001f);
    }

    [Fact]
    public void A_tween_can_be_restarted_when_it_finishes()
    {
        var tween = AddTweenFromScale1To3();
        tween.Finished.Add(tween.Restart);

        host.RunFrames(6 + 3);

        Assert.True(tween.Enabled);
        Assert.Equal(2, target.Scale.X, 0.001f);
    }

    [Fact]
    public void A_tween_with_EachTime_restarts_whenever_its_object_is_shown()
    {
        var tween = AddFadeInWithEachTime();
        AssertFadesIn(tween);

        HideForOneFrame();
        Assert.Equal(1, tween.Value);
        target.SetActive(true);
        Assert.Equal(0, tween.Value);
        AssertFadesIn(tween);
    }

    /// <summary>Tweens are updated after the game's code, so the object appears in the middle of the update.</summary>
    [Fact]
    public void A_tween_with_EachTime_restarts_when_another_tween_shows_its_object()
    {
        var tween = AddFadeInWithEachTime();
        AssertFadesIn(tween);
        HideForOneFrame();

        TweenScale.Begin(new SceneObject("opener"), 0, Vector3.One).Finished.Add(() => target.SetActive(true));
        host.RunFrames();

        Assert.Equal(0, tween.Value);
        AssertFadesIn(tween);
    }

    [Fact]
    public void A_tween_with_EachTime_continues_if_its_object_is_hidden_and_shown_within_one_frame()
    {
        var tween = AddFadeInWithEachTime();
        host.RunFrames(3);

        target.SetActive(false);
        target.SetActive(true);

        host.RunFrames(3);
        Assert.Equal(1, tween.Value);
    }

    [Fact]
    public void Time_scale_0_pauses_waits_and_all_tweens_except_real_time_ones()
    {
        var scaled = TweenPosition.Begin(new SceneObject("scaled"), 1, new(60, 0, 0));
        var real = TweenPosition.Begin(new SceneObject("real"), 1, new(60, 0, 0));
        real.RealTime = true;
        real.Style = Style.PingPong;
        int completedWaits = 0;
        real.StartRoutine(WaitTwice());

        Clock.Scale = 0;
        host.RunFrames(90);
        Assert.Equal(0, completedWaits);
        Assert.Equal(0, scaled.Self.Position.X);
        // After one and a half seconds, the ping-pong tween is halfway back.
        Assert.Equal(30, real.Self.Position.X, 0.001f);

        Clock.Scale = 1;
        host.RunFrames(2 * 60);
        Assert.Equal(2, completedWaits);

        IEnumerator WaitTwice()
        {
            for (; completedWaits < 2; completedWaits++)
                yield return Wait.Seconds(1);
        }
    }

    /// <summary>Adds a tween that scales the target from 1 to 3 in six frames.</summary>
    TweenScale AddTweenFromScale1To3(float delay = 0)
    {
        var tween = target.Add<TweenScale>();
        tween.From = Vector3.One;
        tween.To = new(3, 3, 3);
        tween.Delay = delay;
        tween.Duration = 0.1f;
        return tween;
    }

    /// <summary>Adds a tween that makes the target opaque in six frames.</summary>
    TweenAlpha AddFadeInWithEachTime()
    {
        target.Add<Sprite>();
        var tween = target.Add<TweenAlpha>();
        tween.From = 0;
        tween.Duration = 0.1f;
        tween.EachTime = true;
        return tween;
    }

    void AssertFadesIn(TweenAlpha tween)
    {
        host.RunFrames(3);
        Assert.Equal(0.5f, tween.Value, 0.0005f);
        host.RunFrames(3);
        Assert.Equal(1, tween.Value);
    }

    void HideForOneFrame()
    {
        target.SetActive(false);
        host.RunFrames();
    }
}
