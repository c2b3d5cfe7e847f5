using System.Numerics;

namespace Velmira.Tests.Framework;

public class TiltTests
{
    [Fact]
    public void Movements_add_up_to_a_tilt()
    {
        using var host = new TestHost("TestSystem");
        var force = new Vector3(0, 1, 0);
        MotionSensor.Source = () => force;
        var tilt = new SceneObject("Tilt").Add<kx_SystemGyro>();
        host.RunFrames(10);
        Assert.Equal((0, Vector3.Zero), (tilt.GetSlope(), tilt.GetSlopeTrans()));
        force = new Vector3(2, 1, 0);
        host.RunFrames(3);
        Assert.True(tilt.CheckSlope(kx_SystemGyro.SLOPE_RIGHT));
        Assert.False(tilt.CheckSlope(kx_SystemGyro.SLOPE_LEFT | kx_SystemGyro.SLOPE_UP));
    }

    [Theory]
    [InlineData(1)]
    [InlineData(-1)]
    public void Small_tilt_resets_after_two_seconds_without_movement(float shake)
    {
        using var host = new TestHost("TestSystem");
        var force = new Vector3(0, 1, 0);
        MotionSensor.Source = () => force;
        var tilt = new SceneObject("Tilt").Add<kx_SystemGyro>();
        host.RunFrames();
        force = new Vector3(shake, 1, 0);
        host.RunFrames();
        MotionSensor.Source = null;
        host.RunFrames(119);
        Assert.Equal(0.95f * shake, tilt.GetSlopeTrans().X, 0.01f);
        host.RunFrames();
        Assert.Equal(Vector3.Zero, tilt.GetSlopeTrans());
    }
}
