using System.Collections;
using System.Numerics;

namespace Velmira.Tests;

/// <summary>Tests tweens, which animate one value of an object.</summary>
public sealed class MotionTests : IDisposable
{
    /// <summary>Length of most tweens in these tests.</summary>
    const float TweenSeconds = 0.1f;

    /// <summary>The same length in frames.</summary>
    const int TweenFrames = 6;

    readonly TestHost host = new();
    readonly SceneObject target = new("target");

    public void Dispose() => host.Dispose();

    [Fact]
    public void A_tween_moves_its_object_evenly_from_the_current_position()
    {
        const int StartX = 5;
        target.Position = new(StartX, 0, 0);

        TweenPosition.Begin(target, TweenSeconds, to: new(StartX + TweenFrames, 0, 0));

        for (int frame = 0; frame <= TweenFrames; frame++)
        {
            Assert.Equal(StartX + frame, target.Position.X, 0.001f);
            host.RunFrames();
        }
    }

    [Fact]
    public void A_tween_and_a_wait_of_the_same_length_end_in_the_same_frame()
    {
        const int Frames = 12;
        const float Seconds = Frames / 60f;
        int? waitEnd = null, tweenEnd = null;
        // Begin later than at time 0.
        host.RunFrames();
        int start = Clock.Frame;

        var tween = TweenPosition.Begin(target, Seconds, to: Vector3.One);
        tween.Finished.Add(() => tweenEnd = Clock.Frame);
        target.Add<Recorder>().StartRoutine(WaitForSameTime());
        host.RunFrames(20);

        Assert.Equal(start + Frames, tweenEnd);
        Assert.Equal(start + Frames, waitEnd);
        Assert.False(tween.Enabled);

        IEnumerator WaitForSameTime()
        {
            yield return Wait.Seconds(Seconds);
            waitEnd = Clock.Frame;
        }
    }

    [Fact]
    public void A_tween_waits_for_its_delay()
    {
        AddTweenFromScale1To3(delay: TweenSeconds);

        host.RunFrames(TweenFrames);
        Assert.Equal(1, target.Scale.X);

        host.RunFrames(TweenFrames / 2);
        Assert.Equal(2, target.Scale.X, 0.001f);
    }

    [Fact]
    public void A_tween_pauses_while_its_object_is_hidden()
    {
        var tween = AddTweenFromScale1To3();
        host.RunFrames(TweenFrames / 2);

        target.SetActive(false);
        host.RunFrames(20);
        target.SetActive(true);
        Assert.Equal(2, target.Scale.X, 0.001f);

        host.RunFrames(TweenFrames / 2);
        Assert.Equal(3, target.Scale.X);
        Assert.False(tween.Enabled);
    }

    [Fact]
    public void A_finished_tween_can_run_backward_without_its_delay_and_forward_with_it()
    {
        var tween = AddTweenFromScale1To3(delay: TweenSeconds);
        host.RunFrames(2 * TweenFrames);
        Assert.Equal(3, target.Scale.X);

        tween.PlayReverse();
        host.RunFrames(TweenFrames / 2);
        Assert.Equal(2, target.Scale.X, 0.001f);
        host.RunFrames(TweenFrames / 2);
        Assert.Equal(1, target.Scale.X);
        Assert.False(tween.Enabled);

        tween.PlayForward();
        host.RunFrames(2 * TweenFrames);
        Assert.Equal(3, target.Scale.X);
        Assert.False(tween.Enabled);
    }

    [Fact]
    public void Playing_a_finished_tween_forward_does_not_restart_it()
    {
        var tween = AddTweenFromScale1To3();
        host.RunFrames(TweenFrames);

        tween.PlayForward();
        host.RunFrames();

        Assert.Equal(3, target.Scale.X);
        Assert.False(tween.Enabled);
    }

    [Fact]
    public void Resetting_a_finished_tween_shows_its_start_value_without_playing_it()
    {
        var tween = AddTweenFromScale1To3();
        host.RunFrames(TweenFrames);

        tween.ResetToBeginning();

        Assert.Equal(1, target.Scale.X);
        Assert.False(tween.Enabled);
    }

    [Fact]
    public void Begin_reuses_the_tween_of_the_object_but_not_its_delay()
    {
        var existing = AddTweenFromScale1To3(delay: TweenSeconds);

        var tween = TweenScale.Begin(target, TweenSeconds, to: new(3, 3, 3));
        host.RunFrames(TweenFrames / 2);

        Assert.Same(existing, tween);
        Assert.Equal(2, target.Scale.X, 0.001f);
    }

    [Fact]
    public void A_tween_can_be_restarted_when_it_finishes()
    {
        var tween = AddTweenFromScale1To3();
        tween.Finished.Add(tween.Restart);

        host.RunFrames(TweenFrames + TweenFrames / 2);

        Assert.True(tween.Enabled);
        Assert.Equal(2, target.Scale.X, 0.001f);
    }

    /// <summary>In this case, the tween is added while the tweens of the frame are already being updated.</summary>
    [Fact]
    public void A_tween_that_begins_when_another_one_finishes_starts_from_the_current_position()
    {
        target.Position = new(50, 0, 0);
        var otherTween = TweenScale.Begin(new SceneObject("other"), seconds: 0, to: Vector3.One);
        otherTween.Finished.Add(() => TweenPosition.Begin(target, TweenSeconds, to: new(100, 0, 0)));

        host.RunFrames();

        Assert.Equal(50, target.Position.X);
    }

    [Fact]
    public void A_tween_with_EachTime_restarts_whenever_its_object_is_shown()
    {
        var fadeIn = AddFadeInWithEachTime();
        AssertFadesIn(fadeIn);
        HideForOneFrame();
        Assert.Equal(1, fadeIn.Value);

        target.SetActive(true);

        Assert.Equal(0, fadeIn.Value);
        AssertFadesIn(fadeIn);
    }

    /// <summary>In this case, the object appears while the tweens of the frame are already being updated.</summary>
    [Fact]
    public void A_tween_with_EachTime_restarts_when_another_tween_shows_its_object()
    {
        var fadeIn = AddFadeInWithEachTime();
        AssertFadesIn(fadeIn);
        HideForOneFrame();

        var otherTween = TweenScale.Begin(new SceneObject("other"), seconds: 0, to: Vector3.One);
        otherTween.Finished.Add(() => target.SetActive(true));
        host.RunFrames();

        Assert.True(target.Active);
        Assert.Equal(0, fadeIn.Value);
        AssertFadesIn(fadeIn);
    }

    /// <summary>Otherwise, the dimmed background would flicker when one dialog replaces another.</summary>
    [Fact]
    public void A_tween_with_EachTime_continues_if_its_object_is_hidden_and_shown_within_one_frame()
    {
        var fadeIn = AddFadeInWithEachTime();
        host.RunFrames(TweenFrames / 2);

        target.SetActive(false);
        target.SetActive(true);

        // If the tween had restarted, it would only be halfway now.
        host.RunFrames(TweenFrames / 2);
        Assert.Equal(1, fadeIn.Value);
    }

    [Fact]
    public void Time_scale_0_pauses_tweens_and_waits()
    {
        bool isWaitOver = false;
        TweenPosition.Begin(target, seconds: 2, to: new(100, 0, 0));
        target.Add<Recorder>().StartRoutine(WaitTwoSeconds());

        Clock.Scale = 0;
        host.RunFrames(3 * 60);
        Assert.Equal(0, target.Position.X);
        Assert.False(isWaitOver);

        Clock.Scale = 1;
        host.RunFrames(2 * 60);
        Assert.Equal(100, target.Position.X);
        Assert.True(isWaitOver);

        IEnumerator WaitTwoSeconds()
        {
            // Two waits in a row must not take longer than the tween.
            yield return Wait.Seconds(1);
            yield return Wait.Seconds(1);
            isWaitOver = true;
        }
    }

    [Fact]
    public void A_tween_with_RealTime_ignores_the_time_scale()
    {
        var tween = TweenPosition.Begin(target, seconds: 1, to: new(60, 0, 0));
        tween.RealTime = true;

        Clock.Scale = 0;
        host.RunFrames(30);

        Assert.Equal(30, target.Position.X, 0.001f);
    }

    [Fact]
    public void A_ping_pong_tween_moves_back_after_reaching_its_end()
    {
        var tween = TweenPosition.Begin(target, seconds: 1, to: new(60, 0, 0));
        tween.Style = Style.PingPong;

        host.RunFrames(60 + 20);

        Assert.Equal(60 - 20, target.Position.X, 0.001f);
    }

    TweenScale AddTweenFromScale1To3(float delay = 0)
    {
        var tween = target.Add<TweenScale>();
        tween.From = Vector3.One;
        tween.To = new(3, 3, 3);
        tween.Delay = delay;
        tween.Duration = TweenSeconds;
        return tween;
    }

    /// <summary>Adds a tween that fades in the target whenever it is shown, not only the first time.</summary>
    TweenAlpha AddFadeInWithEachTime()
    {
        target.Add<Sprite>();
        var tween = target.Add<TweenAlpha>();
        tween.From = 0;
        tween.Duration = TweenSeconds;
        tween.EachTime = true;
        return tween;
    }

    /// <summary>Runs the frames of a fade-in and checks the alpha in the middle and at the end.</summary>
    void AssertFadesIn(TweenAlpha fadeIn)
    {
        host.RunFrames(TweenFrames / 2);
        Assert.Equal(0.5f, fadeIn.Value, 0.0005f);
        host.RunFrames(TweenFrames / 2);
        Assert.Equal(1, fadeIn.Value);
    }

    void HideForOneFrame()
    {
        target.SetActive(false);
        host.RunFrames();
    }
}
