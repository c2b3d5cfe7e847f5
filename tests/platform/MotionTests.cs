using System.Collections;
using System.Numerics;

namespace Velmira.Tests;

public class MotionTests
{
    [Fact]
    public void A_tween_and_a_wait_of_the_same_length_end_in_the_same_frame()
    {
        using var host = new TestHost();
        var item = new SceneObject("item") { Position = new(5, 0, 0) };
        var seen = new List<float>();
        int waited = 0, finished = 0;

        IEnumerator Body()
        {
            var tween = TweenPosition.Begin(item, 0.2f, new(17, 0, 0));
            tween.Finished.Add(() => finished = Clock.Frame);
            yield return Wait.Seconds(0.2f);
            waited = Clock.Frame;
        }

        host.Frames();
        item.Add<Recorder>().StartRoutine(Body());
        int start = Clock.Frame;
        for (int i = 0; i < 13; i++)
        {
            seen.Add(item.Position.X);
            host.Frames();
        }
        Assert.Equal(Enumerable.Range(5, 13).Select(static n => (float)n), seen.Select(static x => MathF.Round(x, 3)));
        Assert.Equal((start + 12, start + 12), (waited, finished));
        Assert.False(item.Get<TweenPosition>().Enabled);
    }

    [Fact]
    public void A_tween_waits_for_its_delay_pauses_while_hidden_and_runs_again_only_after_a_reset()
    {
        using var host = new TestHost();
        var item = new SceneObject("item");
        var tween = item.Add<TweenScale>();
        (tween.From, tween.To, tween.Delay, tween.Duration) = (Vector3.One, new(3, 3, 3), 0.1f, 0.1f);
        host.Frames(6);
        Assert.Equal(1, item.Scale.X);
        host.Frames(3);
        Assert.Equal(2, item.Scale.X, 0.001f);
        item.SetActive(false);
        host.Frames(20);
        item.SetActive(true);
        Assert.Equal(2, item.Scale.X, 0.001f);
        host.Frames(3);
        Assert.True(item.Scale.X == 3 && !tween.Enabled);

        tween.PlayReverse();
        host.Frames(3);
        Assert.Equal(2, item.Scale.X, 0.001f);
        host.Frames(3);
        Assert.True(item.Scale.X == 1 && !tween.Enabled);

        tween.PlayForward();
        host.Frames(20);
        tween.PlayForward();
        host.Frames();
        Assert.True(item.Scale.X == 3 && !tween.Enabled);
        tween.ResetToBeginning();
        Assert.True(item.Scale.X == 1 && !tween.Enabled);

        var again = TweenScale.Begin(item, 0.1f, new(3, 3, 3));
        host.Frames(3);
        Assert.Equal(2, item.Scale.X, 0.001f);
        again.Finished.Add(again.Restart);
        host.Frames(6);
        Assert.True(again.Enabled, "What runs at the end can start it anew.");
    }

    [Fact]
    public void A_tween_with_EachTime_restarts_whenever_its_object_is_shown()
    {
        using var host = new TestHost();
        var item = new SceneObject("item");
        item.Add<Sprite>();
        var tween = item.Add<TweenAlpha>();
        (tween.From, tween.Duration, tween.EachTime) = (0, 0.1f, true);
        Assert.Equal("0.5 1", Run());

        Hide();
        Assert.Equal(1, tween.Value);
        item.SetActive(true);
        Assert.Equal(0, tween.Value);
        Assert.Equal("0.5 1", Run());

        // Another tween shows the object while the tweens of the frame are already being updated.
        Hide();
        TweenScale.Begin(new SceneObject("opener"), 0, Vector3.One).Finished.Add(() => item.SetActive(true));
        host.Frames();
        Assert.Equal(0, tween.Value);
        Assert.Equal("0.5 1", Run());

        item.SetActive(false);
        item.SetActive(true);
        Assert.Equal("1 1", Run());

        void Hide()
        {
            item.SetActive(false);
            host.Frames();
        }

        string Run()
        {
            host.Frames(3);
            float half = MathF.Round(tween.Value, 3);
            host.Frames(3);
            return $"{half} {tween.Value}";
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
        int waited = 0;
        IEnumerator Body()
        {
            for (; waited < 2; waited++)
                yield return Wait.Seconds(1);
        }

        real.StartRoutine(Body());
        Clock.Scale = 0;
        host.Frames(90);
        Assert.Equal(0, waited);
        Assert.Equal((0, 30), (scaled.Self.Position.X, MathF.Round(real.Self.Position.X, 3)));
        Clock.Scale = 1;
        host.Frames(125);
        Assert.Equal(2, waited);
    }

    [Fact]
    public void A_clip_interpolates_numbers_changes_names_and_raises_events()
    {
        using var host = new TestHost("TestClip");
        var player = host.Get("Player").Get<AnimPlayer>();
        var mark = host.Get("mark");
        var heard = host.Get("Player").Get<FileProbe>().Heard;
        Assert.Equal(("In", 0f, false, 3f), (player.Current, player.Time, mark.Active, mark.Scale.X));
        Assert.Equal(["start"], heard);
        host.Frames(6);
        Assert.Equal((2, 0.5f), (MathF.Round(mark.Scale.X, 3), MathF.Round(mark.Get<Sprite>().Alpha, 3)));
        Assert.Equal((true, "", 1), (mark.Active, mark.Get<Sprite>().SpriteName, heard.Count));
        host.Frames(6);
        Assert.Equal((1, "stamp"), (mark.Scale.X, mark.Get<Sprite>().SpriteName));
        Assert.Equal(["start", "stamped"], heard);
        host.Frames(40);
        Assert.Equal((1f, false, 2), (player.NormalizedTime, player.IsPlaying, heard.Count));

        player.Time = 0.1f;
        Assert.Equal((0.1f, 2, ""), (player.Time, MathF.Round(mark.Scale.X, 3), mark.Get<Sprite>().SpriteName));
        Assert.False(player.Play("Nothing"));
        Assert.True(player.Play("Turn"));
        host.Frames(150);
        Assert.Equal((2.5f, 180f), (MathF.Round(player.NormalizedTime, 3), MathF.Round(mark.Angles.Z, 3)));
        Assert.Equal(3, heard.Count(static h => h == "turned"));

        player.Stop();
        player.Play("In");
        host.Frames(6);
        Assert.Equal(2, mark.Scale.X, 0.001f);
    }
}
