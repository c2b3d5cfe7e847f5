using System.Numerics;

namespace Velmira.Tests.Framework;

public sealed class CameraTests : IDisposable
{
    static readonly Vector2 ScreenCenter = new(320, 568);

    readonly TestHost host = new("TestSystem");

    public void Dispose() => host.Dispose();

    /// <summary>The map mode isn't in the list of modes, so the key switches from it to the normal mode.</summary>
    [Theory]
    [InlineData(kx_CameraControl.MODE_VIEW, kx_CameraControl.MODE_FREE)]
    [InlineData(kx_CameraControl.MODE_ORTHO_MOVE, kx_CameraControl.MODE_NORMAL)]
    public void Pause_key_switches_to_the_next_mode(int mode, int nextMode)
    {
        const Key PauseKey = Key.RightControl;
        var control = CreateCamera();
        host.RunFrames();
        control.SetMode(mode);

        HoldKey(PauseKey);
        host.RunFrames();

        Assert.Equal(nextMode, control.GetMode());
    }

    [Fact]
    public void Keys_move_and_rotate_a_free_camera()
    {
        const Key RotateKey = Key.PageUp;
        var control = CreateCamera();
        host.RunFrames();
        control.SetMode(kx_CameraControl.MODE_FREE);

        HoldKey(Key.Up);
        host.RunFrames(3);
        Assert.Equal(new Vector3(0, 3, 0), control.Self.Position);

        // While this key is held, the up key turns the camera upward by one degree per frame.
        HoldKey(RotateKey);
        host.RunFrames(90);
        Assert.Equal(-90, control.Self.Angles.X, 0.1f);
    }

    [Fact]
    public void Camera_in_back_mode_looks_at_its_target_from_behind_and_above()
    {
        const float Distance = 10, Height = 8;
        var control = CreateCamera();
        control.m_target = new SceneObject("Hero") { Position = new Vector3(100, 50, 0), Angles = new Vector3(0, 90, 0) };
        host.RunFrames();

        control.SetMode(kx_CameraControl.MODE_BACK);
        host.RunFrames();

        // The target faces in the direction of the x axis.
        AssertNear(new Vector3(100 - Distance, 50 + Height, 0), control.Self.Position);
        Assert.Equal(90, control.Self.Angles.Y, 0.01f);
        float downwardAngle = float.RadiansToDegrees(MathF.Atan2(Height, Distance));
        Assert.Equal(downwardAngle, control.Self.Angles.X, 0.01f);
    }

    [Fact]
    public void Camera_in_follow_mode_moves_to_its_target()
    {
        var control = CreateCamera();
        host.RunFrames();
        control.m_target = new SceneObject("Hero") { Position = new Vector3(100, 50, 0) };
        control.m_target.SetParent(new SceneObject("Town") { Position = new Vector3(10, 0, 0) });
        control.SetTargetOffset(5, 0, 0);

        control.SetMode(kx_CameraControl.MODE_FOLLOW);
        host.RunFrames(200);

        AssertNear(new Vector3(100 + 10 + 5, 50, 0), control.Self.Position);
    }

    [Fact]
    public void Map_glides_by_half_the_length_of_a_drag_after_it()
    {
        const float DragLength = 10, GlideLength = DragLength / 2;
        var control = CreateMapCamera();
        var dragEnd = ScreenCenter + new Vector2(DragLength, 0);
        Input.Enqueue(new InputEvent(InputKind.Press, TouchId: 0, ScreenCenter));
        host.RunFrames();
        float start = control.m_target.Position.X;

        // The camera moves to the left, so that the map follows the touch to the right.
        Input.Enqueue(new InputEvent(InputKind.Move, TouchId: 0, dragEnd));
        host.RunFrames();
        Assert.Equal(start - DragLength, control.m_target.Position.X);

        // Each frame covers a tenth of the remaining distance.
        host.RunFrames();
        Assert.Equal(start - DragLength - GlideLength / 10, control.m_target.Position.X, 0.001f);

        Input.Enqueue(new InputEvent(InputKind.Release, TouchId: 0, dragEnd));
        host.RunFrames(60);
        Assert.Equal(start - DragLength - GlideLength, control.m_target.Position.X, 0.01f);
    }

    [Fact]
    public void Map_zooms_at_the_given_speed()
    {
        var control = CreateMapCamera();
        control.SetOrthoSize(10);

        // The default speed is 0.035 per frame, so this takes three frames.
        control.SetOrthoAim(10.1f);
        host.RunFrames(2);
        Assert.True(control.IsOrthoSizeChange());
        host.RunFrames();
        Assert.Equal(10.1f, control.GetOrthoSize());

        control.SetOrthoSizeSpeed(2);
        control.SetOrthoAim(13);
        host.RunFrames();
        Assert.Equal(10.1f + 2, control.GetOrthoSize());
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
        const int TapDistance = 4;
        var movement = CreateCamera().GetOrthoMoveDir(ScreenCenter + new Vector2(tapX, tapY));

        Assert.Equal(new Vector2(directionX, directionY) * TapDistance, movement);
    }

    [Fact]
    public void Label_follows_its_target_until_it_is_far_outside_the_screen()
    {
        const float Zoom = 10;
        var map = new SceneObject("Map") { Layer = "map" }.Add<UiCamera>();
        map.Size = Screen.Height / 2f / Zoom;
        var label = new SceneObject("Sign").Add<kx_CameraScreenSync>();
        label.TargetCamera = map;
        label.SelfCamera = new SceneObject("Signs").Add<UiCamera>();
        label.Target = new SceneObject("Hero") { Position = new Vector3(10, 5, 0) };

        host.RunFrames();
        Assert.Equal(label.Target.Position * Zoom, label.Self.WorldPosition);

        // Part of the target or label may still be visible until the target is 20% of the screen width outside.
        float limit = (0.5f + 0.2f) * Screen.Width / Zoom;
        label.Target.Position = new Vector3(limit - 0.1f, 0, 0);
        host.RunFrames();
        Assert.False(label.IsOutside());

        label.Target.Position = new Vector3(limit + 0.1f, 0, 0);
        host.RunFrames();
        Assert.True(label.IsOutside());
        Assert.True(label.Self.WorldPosition.X < -Screen.Width);
    }

    [Fact]
    public void View_slides_in_at_a_constant_speed()
    {
        var camera = new SceneObject("Picture").Add<UiCamera>();
        var leftOfScreen = new Rect(-1, 0, 1, 1);
        camera.View = leftOfScreen;
        var slide = camera.Self.Add<kx_CameraViewAnime>();

        // Without a speed, it doesn't start.
        slide.Play();
        Assert.False(slide.IsBusy());

        slide.MoveSpeed = 0.1f;
        slide.Play();
        host.RunFrames(5);
        Assert.Equal(-0.5f, camera.View.X, 0.001f);
        Assert.True(slide.IsBusy());

        host.RunFrames(6);
        Assert.Equal(0, camera.View.X);
        Assert.False(slide.IsBusy());
    }

    static kx_CameraControl CreateCamera()
    {
        var camera = new SceneObject("Camera") { Layer = "camera" };
        camera.Add<UiCamera>();
        camera.Add<kx_ObjectMove>();
        camera.Add<kx_SystemTouchSlide>();
        return camera.Add<kx_CameraControl>();
    }

    /// <summary>Creates a camera in map mode, where the player can drag the map.</summary>
    kx_CameraControl CreateMapCamera()
    {
        var control = CreateCamera();
        control.m_target = new SceneObject("Middle");
        host.RunFrames();
        control.SetMode(kx_CameraControl.MODE_ORTHO_MOVE);
        return control;
    }

    static void HoldKey(Key key) => Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: key));

    static void AssertNear(Vector3 expected, Vector3 actual) =>
        Assert.True(Vector3.Distance(expected, actual) < 0.01f, $"Expected: {expected}, actual: {actual}");
}
