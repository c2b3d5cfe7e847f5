using System.Numerics;

namespace Velmira.Tests.Framework;

public class CameraTests
{
    [Fact]
    public void Keys_switch_the_mode_and_move_the_camera()
    {
        using var host = new TestHost("TestSystem");
        var control = CreateCamera();
        host.RunFrames();
        control.SetMode(kx_CameraControl.MODE_VIEW);
        PressKey(host, Key.RightControl);
        Assert.Equal(kx_CameraControl.MODE_FREE, control.GetMode());
        Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: Key.Up));
        host.RunFrames(3);
        Assert.Equal(new Vector3(0, 3, 0), control.Self.Position);
        Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: Key.PageUp));
        host.RunFrames(90);
        Assert.Equal(-90, control.Self.Angles.X, 0.1f);
        control.SetMode(kx_CameraControl.MODE_ORTHO_MOVE);
        PressKey(host, Key.RightControl);
        Assert.Equal(kx_CameraControl.MODE_NORMAL, control.GetMode());
    }

    [Fact]
    public void Camera_looks_at_its_target_and_follows_it()
    {
        using var host = new TestHost("TestSystem");
        var control = CreateCamera();
        control.m_target = new SceneObject("Hero") { Position = new Vector3(100, 50, 0), Angles = new Vector3(0, 90, 0) };
        host.RunFrames();
        control.SetMode(kx_CameraControl.MODE_BACK);
        host.RunFrames();
        Assert.True(Vector3.Distance(new Vector3(90, 58, 0), control.Self.Position) < 0.01f);
        Assert.Equal(90, control.Self.Angles.Y, 0.01f);
        Assert.Equal(38.66f, control.Self.Angles.X, 0.01f);

        control.SetTargetOffset(5, 0, 0);
        control.m_target.SetParent(new SceneObject("Town") { Position = new Vector3(10, 0, 0) });
        control.SetMode(kx_CameraControl.MODE_FOLLOW);
        host.RunFrames(200);
        Assert.True(Vector2.Distance(new Vector2(115, 50), new Vector2(control.Self.Position.X, control.Self.Position.Y)) < 0.1f);
    }

    [Fact]
    public void Dragged_map_keeps_moving_for_a_while()
    {
        using var host = new TestHost("TestSystem");
        var control = CreateMapCamera(host);
        var touch = new Vector2(320, 568);
        Input.Enqueue(new InputEvent(InputKind.Press, 0, touch));
        host.RunFrames();
        float start = control.m_target.Position.X;
        Input.Enqueue(new InputEvent(InputKind.Move, 0, touch + new Vector2(10, 0)));
        host.RunFrames();
        Assert.Equal(start - 10, control.m_target.Position.X);
        host.RunFrames();
        Assert.Equal(start - 10.5f, control.m_target.Position.X, 0.001f);
        Input.Enqueue(new InputEvent(InputKind.Release, 0, touch + new Vector2(10, 0)));
        host.RunFrames(60);
        Assert.Equal(start - 15, control.m_target.Position.X, 0.01f);
    }

    [Fact]
    public void Map_zooms_at_the_given_speed()
    {
        using var host = new TestHost("TestSystem");
        var control = CreateMapCamera(host);
        control.SetOrthoSize(10);
        control.SetOrthoAim(10.1f);
        host.RunFrames(2);
        Assert.True(control.IsOrthoSizeChange());
        host.RunFrames();
        Assert.Equal(10.1f, control.GetOrthoSize());
        control.SetOrthoSizeSpeed(2);
        control.SetOrthoAim(13);
        host.RunFrames();
        Assert.Equal(12.1f, control.GetOrthoSize());
    }

    [Fact]
    public void Map_stays_within_its_limits()
    {
        using var host = new TestHost("TestSystem");
        var control = CreateMapCamera(host);
        control.m_target.Position = new Vector3(-15, 0, 0);
        control.SetOrthoPosLimit(new Vector2(5, 5));
        host.TapAt(new Vector2(320, 700));
        Assert.Equal(-5, control.m_target.Position.X);
    }

    [Theory]
    [InlineData(100, 0, 4, 0)]
    [InlineData(0, 100, 0, 4)]
    [InlineData(50, 86.6f, 4, 4)]
    [InlineData(70, -70, 4, -4)]
    [InlineData(-70, 70, -4, 4)]
    public void Tap_moves_the_map_in_one_of_eight_directions(float x, float y, float stepX, float stepY)
    {
        using var host = new TestHost("TestSystem");
        var step = CreateCamera().GetOrthoMoveDir(new Vector2(320 + x, 568 + y));
        Assert.Equal(new Vector2(stepX, stepY), step);
    }

    [Fact]
    public void Label_follows_its_target_on_a_zoomed_map()
    {
        using var host = new TestHost("TestSystem");
        var map = new SceneObject("Map") { Layer = "map" }.Add<UiCamera>();
        map.Size = 56.8f;
        var label = new SceneObject("Sign").Add<kx_CameraScreenSync>();
        label.TargetCamera = map;
        label.SelfCamera = new SceneObject("Signs").Add<UiCamera>();
        label.Target = new SceneObject("Hero") { Position = new Vector3(10, 5, 0) };
        host.RunFrames();
        Assert.Equal(new Vector3(100, 50, 0), label.Self.WorldPosition);
        label.Target.Position = new Vector3(38.3f, 0, 0);
        host.RunFrames();
        Assert.False(label.IsOutside());
        label.Target.Position = new Vector3(44.9f, 0, 0);
        host.RunFrames();
        Assert.True(label.IsOutside());
        Assert.True(label.Self.WorldPosition.X < -Screen.Width);
    }

    [Fact]
    public void View_slides_in_at_a_constant_speed()
    {
        using var host = new TestHost("TestSystem");
        var camera = new SceneObject("Picture").Add<UiCamera>();
        camera.View = new Rect(-1, 0, 1, 1);
        var slide = camera.Self.Add<kx_CameraViewAnime>();
        slide.Play();
        Assert.False(slide.IsBusy());
        slide.MoveSpeed = 0.1f;
        slide.Play();
        host.RunFrames(5);
        Assert.Equal((-0.5f, true), (MathF.Round(camera.View.X, 3), slide.IsBusy()));
        host.RunFrames(6);
        Assert.Equal((0, false), (camera.View.X, slide.IsBusy()));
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
    static kx_CameraControl CreateMapCamera(TestHost host)
    {
        var control = CreateCamera();
        control.m_target = new SceneObject("Middle");
        host.RunFrames();
        control.SetMode(kx_CameraControl.MODE_ORTHO_MOVE);
        return control;
    }

    static void PressKey(TestHost host, Key key)
    {
        Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: key));
        host.RunFrames();
        Input.Enqueue(new InputEvent(InputKind.KeyUp, Key: key));
        host.RunFrames();
    }
}
