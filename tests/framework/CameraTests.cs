using System.Numerics;

namespace Velmira.Tests.Framework;

public sealed class CameraTests : IDisposable
{
    const float PixelsPerMapUnit = 10;

    static readonly Vector2 ScreenCenter = new(320, 568);

    readonly TestHost host = new("TestSystem");

    public void Dispose() => host.Dispose();

    /// <summary>The key skips the last mode, MODE_ORTHO_MOVE. From there, it switches to the normal mode.</summary>
    [Theory]
    [InlineData(kx_CameraControl.MODE_VIEW, kx_CameraControl.MODE_FREE)]
    [InlineData(kx_CameraControl.MODE_ORTHO_MOVE, kx_CameraControl.MODE_NORMAL)]
    public void Mode_key_switches_to_the_next_camera_mode(int mode, int nextMode)
    {
        const Key ModeKey = Key.RightControl;
        var control = CreateCamera();
        control.SetMode(mode);

        HoldKey(ModeKey);
        host.RunFrames();

        Assert.Equal(nextMode, control.GetMode());
    }

    [Fact]
    public void Arrow_key_moves_a_free_camera_by_one_unit_per_frame()
    {
        var control = CreateCamera();
        control.SetMode(kx_CameraControl.MODE_FREE);

        HoldKey(Key.Up);
        host.RunFrames(3);

        Assert.Equal(new Vector3(0, 3, 0), control.Self.Position);
    }

    [Fact]
    public void Arrow_key_rotates_a_free_camera_while_the_rotation_key_is_held()
    {
        const Key RotationKey = Key.PageUp;
        var control = CreateCamera();
        control.SetMode(kx_CameraControl.MODE_FREE);

        HoldKey(RotationKey);
        HoldKey(Key.Up);
        host.RunFrames(90);

        // The camera turns by one degree per frame. Negative angles point upward.
        Assert.Equal(-90, control.Self.Angles.X, 0.1f);
        Assert.Equal(Vector3.Zero, control.Self.Position);
    }

    [Fact]
    public void Camera_in_back_mode_looks_at_its_target_from_behind_and_above()
    {
        const float Distance = 10, Height = 8;
        var control = CreateCamera();
        // The target faces in the direction of the x axis.
        control.m_target = new SceneObject("Hero") { Position = new Vector3(100, 50, 0), Angles = new Vector3(0, 90, 0) };

        control.SetMode(kx_CameraControl.MODE_BACK);
        host.RunFrames();

        AssertNear(new Vector3(100 - Distance, 50 + Height, 0), control.Self.Position);
        Assert.Equal(90, control.Self.Angles.Y, 0.01f);
        float downwardAngle = float.RadiansToDegrees(MathF.Atan2(Height, Distance));
        Assert.Equal(downwardAngle, control.Self.Angles.X, 0.01f);
    }

    [Fact]
    public void Camera_in_follow_mode_moves_to_its_target_plus_an_offset()
    {
        Vector3 townPosition = new(10, 0, 0), positionInTown = new(100, 50, 0), offset = new(5, 0, 0);
        var control = CreateCamera();
        control.m_target = new SceneObject("Hero") { Position = positionInTown };
        control.m_target.SetParent(new SceneObject("Town") { Position = townPosition });
        control.SetTargetOffset(offset);

        control.SetMode(kx_CameraControl.MODE_FOLLOW);
        // The camera slows down on the way, so it takes a while to arrive.
        host.RunFrames(200);

        AssertNear(townPosition + positionInTown + offset, control.Self.Position);
    }

    [Fact]
    public void Dragged_map_glides_on_by_half_the_length_of_the_drag()
    {
        const float DragLength = 10, GlideLength = DragLength / 2;
        var control = CreateMapCamera();
        var dragEnd = ScreenCenter + new Vector2(DragLength, 0);

        Input.Enqueue(new InputEvent(InputKind.Press, TouchId: 0, ScreenCenter));
        host.RunFrames();
        Input.Enqueue(new InputEvent(InputKind.Move, TouchId: 0, dragEnd));
        host.RunFrames();
        // The camera's target moves to the left, so that the map follows the touch to the right.
        Assert.Equal(-DragLength, control.m_target.Position.X);

        // While the touch rests, the map already glides by a tenth of the remaining distance per frame.
        host.RunFrames();
        Assert.Equal(-DragLength - GlideLength / 10, control.m_target.Position.X, 0.001f);

        Input.Enqueue(new InputEvent(InputKind.Release, TouchId: 0, dragEnd));
        host.RunFrames(60);
        Assert.Equal(-DragLength - GlideLength, control.m_target.Position.X, 0.01f);
    }

    [Theory]
    [InlineData(null, 0.035f)]
    [InlineData(2f, 2f)]
    public void Map_zooms_at_the_default_speed_or_at_the_given_one(float? givenSpeed, float sizePerFrame)
    {
        const float StartSize = 10;
        var control = CreateMapCamera();
        control.SetOrthoSize(StartSize);
        if (givenSpeed != null)
            control.SetOrthoSizeSpeed(givenSpeed.Value);

        // The last of the three frames only needs to cover half a step.
        float targetSize = StartSize + 2.5f * sizePerFrame;
        control.SetOrthoAim(targetSize);

        host.RunFrames(2);
        Assert.Equal(StartSize + 2 * sizePerFrame, control.GetOrthoSize(), 0.001f);
        Assert.True(control.IsOrthoSizeChange());

        host.RunFrames();
        Assert.Equal(targetSize, control.GetOrthoSize());
        Assert.False(control.IsOrthoSizeChange());
    }

    [Fact]
    public void Tap_cannot_move_the_map_beyond_its_limits()
    {
        var control = CreateMapCamera();
        control.SetOrthoPosLimit(new Vector2(5, 5));
        control.m_target.Position = new Vector3(-3, 0, 0);

        // Without the limit, this would move the target by 4 to the left.
        host.TapAt(ScreenCenter + new Vector2(-80, 10));

        Assert.Equal(-5, control.m_target.Position.X);
    }

    [Theory]
    [InlineData(100, 0, 1, 0)]
    [InlineData(0, 100, 0, 1)]
    [InlineData(50, 86.6f, 1, 1)]
    [InlineData(70, -70, 1, -1)]
    [InlineData(-70, 70, -1, 1)]
    public void Tap_moves_the_map_in_the_nearest_of_eight_directions(float tapX, float tapY, int directionX, int directionY)
    {
        const int DistancePerTap = 4;

        var movement = CreateCamera().GetOrthoMoveDir(ScreenCenter + new Vector2(tapX, tapY));

        Assert.Equal(new Vector2(directionX, directionY) * DistancePerTap, movement);
    }

    [Fact]
    public void Label_follows_its_target_on_a_zoomed_map()
    {
        var targetPosition = new Vector3(10, 5, 0);
        var label = CreateMapLabel();

        label.Target.Position = targetPosition;
        host.RunFrames();

        Assert.Equal(targetPosition * PixelsPerMapUnit, label.Self.WorldPosition);
    }

    /// <summary>Up to 20% of the screen width beyond the edge, the target or its label may still be in view.</summary>
    [Fact]
    public void Label_disappears_when_its_target_is_far_outside_the_screen()
    {
        float screenWidth = Screen.Width / PixelsPerMapUnit;
        float rightEdge = screenWidth / 2;
        float lastVisibleX = rightEdge + 0.2f * screenWidth;
        var label = CreateMapLabel();

        label.Target.Position = new Vector3(lastVisibleX - 0.1f, 0, 0);
        host.RunFrames();
        Assert.False(label.IsOutside());

        label.Target.Position = new Vector3(lastVisibleX + 0.1f, 0, 0);
        host.RunFrames();
        Assert.True(label.IsOutside());
        // Wherever the target is, the label is hidden by moving it beyond the left edge of the screen.
        Assert.True(label.Self.WorldPosition.X < -Screen.Width);
    }

    [Fact]
    public void View_slides_in_at_a_constant_speed()
    {
        var slide = CreateSlideFromTheLeft(screensPerFrame: 0.1f);
        var camera = slide.Get<UiCamera>();

        slide.Play();

        host.RunFrames(5);
        Assert.Equal(-0.5f, camera.View.X, 0.001f);
        Assert.True(slide.IsBusy());

        host.RunFrames(5);
        Assert.Equal(0, camera.View.X);
        Assert.False(slide.IsBusy());
    }

    [Fact]
    public void View_without_a_speed_does_not_slide()
    {
        var slide = CreateSlideFromTheLeft(screensPerFrame: 0);

        slide.Play();

        Assert.False(slide.IsBusy());
    }

    kx_CameraControl CreateCamera()
    {
        var camera = new SceneObject("Camera") { Layer = "camera" };
        camera.Add<UiCamera>();
        camera.Add<kx_ObjectMove>();
        camera.Add<kx_SystemTouchSlide>();
        var control = camera.Add<kx_CameraControl>();
        // The camera sets its initial mode in the first frame.
        host.RunFrames();
        return control;
    }

    /// <summary>Creates a camera in map mode, where the player can drag the map.</summary>
    kx_CameraControl CreateMapCamera()
    {
        var control = CreateCamera();
        control.m_target = new SceneObject("Middle");
        control.SetMode(kx_CameraControl.MODE_ORTHO_MOVE);
        return control;
    }

    /// <summary>Creates a label that follows a target on a map.</summary>
    static kx_CameraScreenSync CreateMapLabel()
    {
        var mapCamera = new SceneObject("Map") { Layer = "map" }.Add<UiCamera>();
        mapCamera.Size = Screen.Height / 2f / PixelsPerMapUnit;

        var label = new SceneObject("Name").Add<kx_CameraScreenSync>();
        label.Target = new SceneObject("Hero");
        label.TargetCamera = mapCamera;
        label.SelfCamera = new SceneObject("Names").Add<UiCamera>();
        return label;
    }

    /// <summary>Creates a camera whose view can slide in from the left of the screen.</summary>
    static kx_CameraViewAnime CreateSlideFromTheLeft(float screensPerFrame)
    {
        var camera = new SceneObject("Picture").Add<UiCamera>();
        camera.View = new Rect(-1, 0, 1, 1);
        var slide = camera.Self.Add<kx_CameraViewAnime>();
        slide.MoveSpeed = screensPerFrame;
        return slide;
    }

    static void HoldKey(Key key) => Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: key));

    static void AssertNear(Vector3 expected, Vector3 actual) =>
        Assert.True(Vector3.Distance(expected, actual) < 0.01f, $"Expected: {expected}, actual: {actual}");
}
