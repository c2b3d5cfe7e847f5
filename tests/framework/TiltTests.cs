using System.Numerics;

namespace Velmira.Tests.Framework;

public class TiltTests
{
    static readonly Vector3 Gravity = new(0, 1, 0);

    [Fact]
    public void Gravity_is_not_a_tilt()
    {
        using var host = new TestHost("TestSystem");
        var tilt = new SceneObject("Tilt").Add<kx_SystemGyro>();

        MotionSensor.Source = static () => Gravity;
        host.RunFrames(10);

        Assert.Equal(0, tilt.GetSlope());
        Assert.Equal(Vector3.Zero, tilt.GetSlopeTrans());
    }

    [Fact]
    public void Acceleration_adds_up_to_a_tilt()
    {
        using var host = new TestHost("TestSystem");
        var tilt = new SceneObject("Tilt").Add<kx_SystemGyro>();
        MotionSensor.Source = static () => Gravity;
        host.RunFrames();

        // The sum must reach 4.
        MotionSensor.Source = static () => Gravity + new Vector3(2, 0, 0);
        host.RunFrames();
        Assert.Equal(0, tilt.GetSlope());

        host.RunFrames(2);
        Assert.True(tilt.CheckSlope(kx_SystemGyro.SLOPE_RIGHT));
        Assert.False(tilt.CheckSlope(kx_SystemGyro.SLOPE_LEFT | kx_SystemGyro.SLOPE_UP));
    }

    [Theory]
    [InlineData(1)]
    [InlineData(-1)]
    public void Small_tilt_resets_after_two_seconds_without_movement(float acceleration)
    {
        using var host = new TestHost("TestSystem");
        var tilt = new SceneObject("Tilt").Add<kx_SystemGyro>();
        MotionSensor.Source = static () => Gravity;
        host.RunFrames();
        MotionSensor.Source = () => Gravity + new Vector3(acceleration, 0, 0);
        host.RunFrames();

        MotionSensor.Source = null;
        host.RunFrames(119);
        // The sensor attributes 5% of each change to gravity.
        Assert.Equal(0.95f * acceleration, tilt.GetSlopeTrans().X, 0.01f);

        host.RunFrames();
        Assert.Equal(Vector3.Zero, tilt.GetSlopeTrans());
    }
}
