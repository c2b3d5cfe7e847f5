using System.Numerics;

namespace Velmira.Tests.Framework;

public sealed class InputTests : IDisposable
{
    static readonly Vector2 ScreenCenter = new(320, 568);

    readonly TestHost host = new("TestSystem");

    public void Dispose() => host.Dispose();

    [Fact]
    public void Pad_reports_the_start_the_hold_and_the_end_of_a_touch()
    {
        var pad = kx_uo.GetPad();
        var frames = new List<(int Held, int Triggered)>();
        RunEveryFrame(() => frames.Add((pad.GetPress(), pad.GetTrigger())));

        Touch(heldFrames: 2);

        Assert.Equal(
        [
            (Held: 0, Triggered: kx_SystemPad.PAD_TOUCH),
            (Held: kx_SystemPad.PAD_TOUCH, Triggered: 0),
            (Held: kx_SystemPad.PAD_TOUCH, Triggered: 0),
            (Held: 0, Triggered: kx_SystemPad.PAD_RELEASE | kx_SystemPad.PAD_TAP),
        ], frames);
        Assert.Equal(ScreenCenter, pad.GetTouchPos());
    }

    [Theory]
    [InlineData(15, true)]
    [InlineData(16, false)]
    public void Long_touch_is_not_a_tap(int heldFrames, bool isTap)
    {
        Touch(heldFrames);
        Assert.Equal(isTap, kx_uo.GetPad().CheckTrigger(kx_SystemPad.PAD_TAP));
    }

    [Theory]
    [InlineData(7, true)]
    [InlineData(11, false)]
    public void Two_quick_touches_are_a_double_touch(int framesBetweenStarts, bool isDoubleTouch)
    {
        const int TapFrames = 2;
        bool wasRecognized = false;
        RunEveryFrame(() => wasRecognized |= kx_uo.GetPad().CheckTrigger(kx_SystemPad.PAD_DOUBLE));

        host.TapAt(ScreenCenter);
        host.RunFrames(framesBetweenStarts - TapFrames);
        host.TapAt(ScreenCenter);

        Assert.Equal(isDoubleTouch, wasRecognized);
    }

    [Fact]
    public void Hiding_a_gesture_area_cancels_its_touch()
    {
        Vector2 left = new(40, 568), right = new(600, 568);
        var flick = new SceneObject("Flick").Add<kx_SystemInputFlick>();
        var slide = flick.Self.Add<kx_SystemTouchSlide>();
        slide.AreaCheck = false;
        slide.PadTapDeltaMax = 0;
        bool wasRecognized = false;
        RunEveryFrame(() =>
        {
            wasRecognized |= flick.IsFlick() || slide.IsFlick() || slide.IsTap();
            if (Input.Touches.Length > 0)
                flick.Self.SetActive(false);
        });

        host.TapAt(left);
        host.RunFrames(30);
        flick.Self.SetActive(true);
        host.RunFrames();

        // If the gestures still remembered the first touch, this second one would look like a flick.
        Input.Enqueue(new InputEvent(InputKind.Press, TouchId: 0, right));
        host.RunFrames(20);
        Input.Enqueue(new InputEvent(InputKind.Release, TouchId: 0, right));
        host.RunFrames(3);

        Assert.False(wasRecognized);
    }

    /// <summary>A flick covers at least 100 pixels in its last 8 frames.</summary>
    [Theory]
    [InlineData(-120, 0, 4, kx_SystemInput.TouchDir.LEFT)]
    [InlineData(120, 90, 4, kx_SystemInput.TouchDir.RIGHT)]
    [InlineData(0, -120, 4, kx_SystemInput.TouchDir.DOWN)]
    [InlineData(90, 0, 4, kx_SystemInput.TouchDir.NONE)]
    [InlineData(200, 0, 20, kx_SystemInput.TouchDir.NONE)]
    public void Long_quick_swipe_is_a_flick(float x, float y, int frames, kx_SystemInput.TouchDir direction)
    {
        var flick = new SceneObject("Book").Add<kx_SystemInputFlick>();

        Swipe(new Vector2(x, y), frames);
        host.RunFrames();
        Assert.Equal(direction, flick.GetDir());
        Assert.Equal(direction != kx_SystemInput.TouchDir.NONE, flick.IsFlick());

        // A flick is reported for only one frame.
        host.RunFrames();
        Assert.False(flick.IsFlick());
    }

    [Fact]
    public void Flick_with_zero_frames_is_never_recognized()
    {
        var flick = new SceneObject("Book").Add<kx_SystemInputFlick>();
        flick.REACTION_FRAME = 0;

        Swipe(new Vector2(200, 0), frames: 4);
        host.RunFrames();

        Assert.False(flick.IsFlick());
    }

    [Fact]
    public void Taps_are_short_double_or_long()
    {
        var tap = new SceneObject("Panel").Add<kx_SystemInputTap>();
        tap.DebugText = tap.Self.Add<Label>();

        Assert.Equal("tap", GetGesture(heldFrames: 5));
        Assert.Equal("double tap", GetGesture(heldFrames: 5));
        Assert.Equal("long tap", GetGesture(heldFrames: 30));
        Assert.StartsWith($"Long Tap <{ScreenCenter.X}", tap.DebugText.Text);
        Assert.Equal("none", GetGesture(heldFrames: 0));

        string GetGesture(int heldFrames)
        {
            Touch(heldFrames);
            host.RunFrames();

            var gestures = new List<string>();
            if (tap.IsTap())
                gestures.Add("tap");
            if (tap.IsDoubleTap())
                gestures.Add("double tap");
            if (tap.IsLongTap())
                gestures.Add("long tap");
            return gestures.Count > 0 ? string.Join(", ", gestures) : "none";
        }
    }

    [Fact]
    public void Object_follows_the_touch_within_its_limits()
    {
        var map = new SceneObject("Map");
        map.SetActive(false);
        var move = map.Add<kx_SystemInputMove>();
        move.Target = map;
        var horizontalOnly = new Vector2(1, 0);
        move.MOVE_RATE = horizontalOnly;
        move.LimitCheck = true;
        move.PosMax = new Vector2(50, 0);
        map.SetActive(true);

        Swipe(new Vector2(30, 30), frames: 10);
        Assert.Equal(new Vector3(30, 0, 0), map.Position);

        host.RunFrames();
        Swipe(new Vector2(30, 30), frames: 10);
        Assert.Equal(new Vector3(50, 0, 0), map.Position);
    }

    /// <summary>A flick covers at least 30 pixels in less than 15 frames. From 50 pixels on, it is strong.</summary>
    [Theory]
    [InlineData(20, 4, false, false)]
    [InlineData(45, 4, true, false)]
    [InlineData(60, 4, true, true)]
    [InlineData(60, 20, false, false)]
    public void Longer_flick_is_strong(int distance, int frames, bool isFlick, bool isStrong)
    {
        var slide = CreateFullScreenSlide();

        Swipe(new Vector2(distance, 0), frames);
        host.RunFrames();
        Assert.Equal(isFlick, slide.IsFlick());
        Assert.Equal(isStrong, slide.IsFlickStrong());
        Assert.Equal(isFlick ? kx_SystemInput.TouchDir.RIGHT : kx_SystemInput.TouchDir.NONE, slide.GetSlide());

        // A flick is reported for only one frame.
        host.RunFrames();
        Assert.False(slide.IsFlick());
    }

    /// <summary>
    /// A slide is reported every 15 frames. Its first step takes 15 pixels, and each further one takes 20.
    /// </summary>
    [Fact]
    public void Slow_swipe_is_counted_in_steps()
    {
        var slide = CreateFullScreenSlide();
        var slides = new List<(kx_SystemInput.TouchDir Direction, int StepCount)>();
        RunEveryFrame(() =>
        {
            if (slide.GetSlide() != kx_SystemInput.TouchDir.NONE)
                slides.Add((slide.GetSlide(), slide.GetSlideCount()));
        });

        Swipe(new Vector2(0, 120), frames: 30);

        Assert.Equal([(kx_SystemInput.TouchDir.UP, 3), (kx_SystemInput.TouchDir.UP, 3)], slides);
    }

    [Fact]
    public void Taps_in_an_area_are_single_or_double()
    {
        var slide = new SceneObject("Panel").Add<kx_SystemTouchSlide>();
        Vector2 inside = new(320, 668), outside = new(20, 20);

        Assert.Equal((IsTap: false, IsDoubleTap: false), GetTap(outside, heldFrames: 2));
        Assert.Equal((IsTap: true, IsDoubleTap: false), GetTap(inside, heldFrames: 2));
        Assert.Equal((IsTap: true, IsDoubleTap: true), GetTap(inside, heldFrames: 2));

        const int TooLong = 12;
        Assert.Equal((IsTap: false, IsDoubleTap: false), GetTap(inside, TooLong));

        (bool IsTap, bool IsDoubleTap) GetTap(Vector2 position, int heldFrames)
        {
            host.Drag(position, position, heldFrames);
            return (slide.IsTap(), slide.IsTapDouble());
        }
    }

    /// <summary>Touches the center of the screen.</summary>
    void Touch(int heldFrames) => host.Drag(ScreenCenter, ScreenCenter, heldFrames);

    void Swipe(Vector2 movement, int frames) => host.Drag(ScreenCenter, ScreenCenter + movement, frames);

    static void RunEveryFrame(Action action) => new SceneObject("Watch").Add<FrameAction>().Do = action;

    static kx_SystemTouchSlide CreateFullScreenSlide()
    {
        var slide = new SceneObject("Map").Add<kx_SystemTouchSlide>();
        slide.AreaCheck = false;
        return slide;
    }
}
