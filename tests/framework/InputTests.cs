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
        const int FramesPerTap = 2;
        bool wasRecognized = false;
        RunEveryFrame(() => wasRecognized |= kx_uo.GetPad().CheckTrigger(kx_SystemPad.PAD_DOUBLE));

        host.TapAt(ScreenCenter);
        host.RunFrames(framesBetweenStarts - FramesPerTap);
        host.TapAt(ScreenCenter);

        Assert.Equal(isDoubleTouch, wasRecognized);
    }

    [Fact]
    public void Hiding_a_gesture_area_cancels_its_touch()
    {
        Vector2 left = new(40, 568), right = new(600, 568);
        var gestureArea = new SceneObject("Map");
        var flick = gestureArea.Add<kx_SystemInputFlick>();
        var slide = gestureArea.Add<kx_SystemTouchSlide>();
        slide.AreaCheck = false;

        Input.Enqueue(new InputEvent(InputKind.Press, TouchId: 0, left));
        host.RunFrames();

        // The touch ends while the area is hidden.
        gestureArea.SetActive(false);
        Input.Enqueue(new InputEvent(InputKind.Release, TouchId: 0, left));
        host.RunFrames(30);

        gestureArea.SetActive(true);
        host.RunFrames();
        Assert.False(slide.IsTap());

        // This touch doesn't move. But if a gesture still remembered the first touch, it would look like a flick.
        bool wasFlickRecognized = false;
        RunEveryFrame(() => wasFlickRecognized |= flick.IsFlick() || slide.IsFlick());
        host.TapAt(right);
        host.RunFrames(3);
        Assert.False(wasFlickRecognized);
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
        Assert.Equal(direction, flick.GetDir());
        Assert.Equal(direction != kx_SystemInput.TouchDir.NONE, flick.IsFlick());

        // A flick is reported for only one frame.
        host.RunFrames();
        Assert.False(flick.IsFlick());
    }

    [Fact]
    public void Flick_is_never_recognized_if_no_frames_count_toward_it()
    {
        var flick = new SceneObject("Book").Add<kx_SystemInputFlick>();
        flick.REACTION_FRAME = 0;

        Swipe(new Vector2(200, 0), frames: 4);

        Assert.False(flick.IsFlick());
    }

    /// <summary>Very short touches are ignored, and so are those between a short and a long tap.</summary>
    [Theory]
    [InlineData(0, false, false)]
    [InlineData(5, true, false)]
    [InlineData(24, false, false)]
    [InlineData(30, false, true)]
    public void Tap_is_short_or_long(int heldFrames, bool isShort, bool isLong)
    {
        var tap = new SceneObject("Panel").Add<kx_SystemInputTap>();

        Touch(heldFrames);
        host.RunFrames();

        Assert.Equal(isShort, tap.IsTap());
        Assert.Equal(isLong, tap.IsLongTap());
    }

    [Fact]
    public void Second_of_two_quick_taps_is_a_double_tap()
    {
        var tap = new SceneObject("Panel").Add<kx_SystemInputTap>();
        Touch(heldFrames: 5);
        host.RunFrames();
        Assert.False(tap.IsDoubleTap());

        Touch(heldFrames: 5);
        host.RunFrames();

        Assert.True(tap.IsDoubleTap());
        Assert.False(tap.IsTap());
    }

    [Fact]
    public void Debug_label_shows_the_most_recent_tap()
    {
        var tap = new SceneObject("Panel").Add<kx_SystemInputTap>();
        tap.DebugText = tap.Self.Add<Label>();

        Touch(heldFrames: 30);
        host.RunFrames();

        Assert.Equal($"Long Tap {ScreenCenter}", tap.DebugText.Text);
    }

    [Fact]
    public void Object_follows_the_touch_within_its_limits()
    {
        var map = new SceneObject("Map");
        // The target must be set before the object is shown.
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
        Assert.Equal(isFlick, slide.IsFlick());
        Assert.Equal(isStrong, slide.IsFlickStrong());
        Assert.Equal(isFlick ? kx_SystemInput.TouchDir.RIGHT : kx_SystemInput.TouchDir.NONE, slide.GetSlide());

        // A flick is reported for only one frame.
        host.RunFrames();
        Assert.False(slide.IsFlick());
    }

    [Fact]
    public void Slow_swipe_reports_its_length_in_steps()
    {
        var slide = CreateFullScreenSlide();
        var slides = new List<(kx_SystemInput.TouchDir Direction, int StepCount)>();
        RunEveryFrame(() =>
        {
            if (slide.GetSlide() != kx_SystemInput.TouchDir.NONE)
                slides.Add((slide.GetSlide(), slide.GetSlideCount()));
        });

        const int PixelsPerFrame = 4;
        Swipe(new Vector2(0, 30 * PixelsPerFrame), frames: 30);

        // A slide is reported every 15 frames. Its first frame only sets the start, so it is 14 * 4 = 56 pixels long.
        // The first step takes 15 pixels, and each other one 20. Three steps are 15 + 20 + 20 = 55 pixels.
        Assert.Equal([(kx_SystemInput.TouchDir.UP, 3), (kx_SystemInput.TouchDir.UP, 3)], slides);
    }

    [Theory]
    [InlineData(320, 668, 2, true)]
    [InlineData(320, 668, 12, false)]
    [InlineData(20, 20, 2, false)]
    public void Only_a_short_touch_in_the_area_is_a_tap(int x, int y, int heldFrames, bool isTap)
    {
        var slide = new SceneObject("Panel").Add<kx_SystemTouchSlide>();
        // The area is slightly above the center of the screen, which is at (320, 568).
        slide.SetArea(new Rect(0.35f, 0.5f, 0.3f, 0.35f));
        var position = new Vector2(x, y);

        host.Drag(position, position, heldFrames);

        Assert.Equal(isTap, slide.IsTap());
        Assert.False(slide.IsTapDouble());
    }

    [Fact]
    public void Second_of_two_quick_taps_in_an_area_is_a_double_tap()
    {
        var slide = CreateFullScreenSlide();
        Touch(heldFrames: 2);
        Assert.False(slide.IsTapDouble());

        Touch(heldFrames: 2);

        Assert.True(slide.IsTapDouble());
    }

    /// <summary>Touches the center of the screen.</summary>
    void Touch(int heldFrames) => host.Drag(ScreenCenter, ScreenCenter, heldFrames);

    /// <summary>Swipes from the center of the screen. Runs another frame, in which the gesture is reported.</summary>
    void Swipe(Vector2 movement, int frames)
    {
        host.Drag(ScreenCenter, ScreenCenter + movement, frames);
        host.RunFrames();
    }

    static void RunEveryFrame(Action action) => new SceneObject("Observer").Add<FrameAction>().Do = action;

    static kx_SystemTouchSlide CreateFullScreenSlide()
    {
        var slide = new SceneObject("Map").Add<kx_SystemTouchSlide>();
        slide.AreaCheck = false;
        return slide;
    }
}
