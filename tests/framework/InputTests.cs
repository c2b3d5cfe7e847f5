using System.Numerics;

namespace Velmira.Tests.Framework;

public class InputTests
{
    static readonly Vector2 Center = new(320, 568);

    [Fact]
    public void Touch_sets_the_pad_bits_frame_by_frame()
    {
        using var host = new TestHost("TestSystem");
        var pad = kx_uo.GetPad();
        var states = new List<(int Press, int Trigger)>();
        new SceneObject("Watch").Add<FrameAction>().Do = () => states.Add((pad.GetPress(), pad.GetTrigger()));

        host.Drag(Center, Center, 2);

        Assert.Equal(
        [
            (0, kx_SystemPad.PAD_TOUCH),
            (kx_SystemPad.PAD_TOUCH, 0),
            (kx_SystemPad.PAD_TOUCH, 0),
            (0, kx_SystemPad.PAD_RELEASE | kx_SystemPad.PAD_TAP),
        ], states);
        Assert.Equal(Center, pad.GetTouchPos());
    }

    [Theory]
    [InlineData(15, true)]
    [InlineData(16, false)]
    public void Long_touch_is_not_a_tap(int heldFrames, bool isTap)
    {
        using var host = new TestHost("TestSystem");
        host.RunFrames(20);
        host.Drag(Center, Center, heldFrames);
        Assert.Equal(isTap, kx_uo.GetPad().CheckTrigger(kx_SystemPad.PAD_TAP));
    }

    [Theory]
    [InlineData(7, true)]
    [InlineData(11, false)]
    public void Two_quick_touches_are_a_double_touch(int framesBetween, bool isDoubleTouch)
    {
        const int TapFrames = 2;
        using var host = new TestHost("TestSystem");
        host.RunFrames(20);
        bool wasRecognized = false;
        new SceneObject("Watch").Add<FrameAction>().Do = () => wasRecognized |= kx_uo.GetPad().CheckTrigger(kx_SystemPad.PAD_DOUBLE);
        host.TapAt(Center);
        host.RunFrames(framesBetween - TapFrames);
        host.TapAt(Center);
        Assert.Equal(isDoubleTouch, wasRecognized);
    }

    [Fact]
    public void Hiding_a_gesture_area_cancels_its_touch()
    {
        using var host = new TestHost("TestSystem");
        var flick = new SceneObject("Flick").Add<kx_SystemInputFlick>();
        var slide = flick.Self.Add<kx_SystemTouchSlide>();
        slide.AreaCheck = false;
        slide.PadTapDeltaMax = 0;
        bool wasRecognized = false;
        new SceneObject("Watch").Add<FrameAction>().Do = () =>
        {
            wasRecognized |= flick.IsFlick() || slide.IsFlick() || slide.IsTap();
            if (Input.Touches.Length > 0)
                flick.Self.SetActive(false);
        };
        host.TapAt(new(40, 568));
        host.RunFrames(30);
        flick.Self.SetActive(true);
        host.RunFrames();

        // If the gesture still remembered the first touch, this second one would look like a flick.
        Input.Enqueue(new InputEvent(InputKind.Press, 0, new(600, 568)));
        host.RunFrames(20);
        Input.Enqueue(new InputEvent(InputKind.Release, 0, new(600, 568)));
        host.RunFrames(3);
        Assert.False(wasRecognized);
    }

    [Theory]
    [InlineData(-120, 0, 4, kx_SystemInput.TouchDir.LEFT)]
    [InlineData(120, 90, 4, kx_SystemInput.TouchDir.RIGHT)]
    [InlineData(0, -120, 4, kx_SystemInput.TouchDir.DOWN)]
    [InlineData(90, 0, 4, kx_SystemInput.TouchDir.NONE)]
    [InlineData(200, 0, 20, kx_SystemInput.TouchDir.NONE)]
    public void Quick_swipe_is_a_flick(float x, float y, int frames, kx_SystemInput.TouchDir direction)
    {
        using var host = new TestHost("TestSystem");
        var flick = new SceneObject("Book").Add<kx_SystemInputFlick>();
        host.Drag(Center, Center + new Vector2(x, y), frames);
        host.RunFrames();
        Assert.Equal(direction != kx_SystemInput.TouchDir.NONE, flick.IsFlick());
        Assert.Equal(direction, flick.GetDir());
        host.RunFrames();
        Assert.False(flick.IsFlick());
    }

    [Fact]
    public void Flick_with_zero_frames_is_never_recognized()
    {
        using var host = new TestHost("TestSystem");
        var flick = new SceneObject("Book").Add<kx_SystemInputFlick>();
        flick.REACTION_FRAME = 0;
        host.Drag(Center, Center + new Vector2(200, 0), 4);
        host.RunFrames();
        Assert.False(flick.IsFlick());
    }

    [Fact]
    public void Taps_are_short_double_or_long()
    {
        using var host = new TestHost("TestSystem");
        var tap = new SceneObject("Panel").Add<kx_SystemInputTap>();
        tap.DebugText = tap.Self.Add<Label>();
        Assert.Equal("tap", Touch(5));
        Assert.Equal("double tap", Touch(5));
        Assert.Equal("long tap", Touch(30));
        Assert.StartsWith("Long Tap <320", tap.DebugText.Text);
        Assert.Equal("", Touch(0));

        string Touch(int heldFrames)
        {
            host.Drag(Center, Center, heldFrames);
            host.RunFrames();
            var gestures = new List<string>();
            if (tap.IsTap())
                gestures.Add("tap");
            if (tap.IsDoubleTap())
                gestures.Add("double tap");
            if (tap.IsLongTap())
                gestures.Add("long tap");
            return string.Join(", ", gestures);
        }
    }

    [Fact]
    public void Object_follows_the_touch_within_its_limits()
    {
        using var host = new TestHost("TestSystem");
        var map = new SceneObject("Map");
        map.SetActive(false);
        var move = map.Add<kx_SystemInputMove>();
        move.Target = map;
        move.MOVE_RATE = new Vector2(1, 0);
        move.LimitCheck = true;
        move.PosMax = new Vector2(50, 0);
        map.SetActive(true);
        host.Drag(Center, Center + new Vector2(30, 30));
        Assert.Equal(new Vector3(30, 0, 0), map.Position);
        host.RunFrames(2);
        host.Drag(Center, Center + new Vector2(30, 30));
        Assert.Equal(new Vector3(50, 0, 0), map.Position);
    }

    [Theory]
    [InlineData(45, 4, kx_SystemInput.TouchDir.RIGHT, true, false)]
    [InlineData(60, 4, kx_SystemInput.TouchDir.RIGHT, true, true)]
    [InlineData(20, 4, kx_SystemInput.TouchDir.NONE, false, false)]
    [InlineData(60, 20, kx_SystemInput.TouchDir.NONE, false, false)]
    public void Longer_flick_is_strong(int distance, int frames, kx_SystemInput.TouchDir direction, bool isFlick, bool isStrong)
    {
        using var host = new TestHost("TestSystem");
        var slide = CreateFullScreenSlide();
        host.Drag(Center, Center + new Vector2(distance, 0), frames);
        host.RunFrames();
        Assert.Equal((direction, isFlick, isStrong), (slide.GetSlide(), slide.IsFlick(), slide.IsFlickStrong()));
        host.RunFrames();
        Assert.False(slide.IsFlick());
    }

    [Fact]
    public void Slow_swipe_is_counted_in_steps()
    {
        using var host = new TestHost("TestSystem");
        var slide = CreateFullScreenSlide();
        var slides = new List<(kx_SystemInput.TouchDir Direction, int StepCount)>();
        new SceneObject("Watch").Add<FrameAction>().Do = () =>
        {
            if (slide.GetSlide() != kx_SystemInput.TouchDir.NONE)
                slides.Add((slide.GetSlide(), slide.GetSlideCount()));
        };
        host.Drag(Center, Center + new Vector2(0, 120), 30);
        Assert.Equal([(kx_SystemInput.TouchDir.UP, 3), (kx_SystemInput.TouchDir.UP, 3)], slides);
    }

    [Fact]
    public void Taps_in_an_area_are_single_or_double()
    {
        using var host = new TestHost("TestSystem");
        var slide = new SceneObject("Panel").Add<kx_SystemTouchSlide>();
        Vector2 inside = Center + new Vector2(0, 100), outside = new(20, 20);
        Assert.Equal((IsTap: false, IsDoubleTap: false), Touch(outside, heldFrames: 2));
        Assert.Equal((IsTap: true, IsDoubleTap: false), Touch(inside, heldFrames: 2));
        Assert.Equal((IsTap: true, IsDoubleTap: true), Touch(inside, heldFrames: 2));
        Assert.Equal((IsTap: false, IsDoubleTap: false), Touch(inside, heldFrames: 12));

        (bool IsTap, bool IsDoubleTap) Touch(Vector2 position, int heldFrames)
        {
            host.Drag(position, position, heldFrames);
            return (slide.IsTap(), slide.IsTapDouble());
        }
    }

    static kx_SystemTouchSlide CreateFullScreenSlide()
    {
        var slide = new SceneObject("Map").Add<kx_SystemTouchSlide>();
        slide.AreaCheck = false;
        return slide;
    }
}
