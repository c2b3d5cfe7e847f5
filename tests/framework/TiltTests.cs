using System.Numerics;

namespace Velmira.Tests.Framework;

public sealed class TiltTests : IDisposable
{
    static readonly Vector3 Gravity = new(0, 1, 0);

    readonly TestHost host = new("TestSystem");
    readonly kx_SystemGyro tilt = new SceneObject("Tilt").Add<kx_SystemGyro>();

    public TiltTests()
    {
        MotionSensor.Source = static () => Gravity;
        host.RunFrames();
    }

    public void Dispose() => host.Dispose();

    [Fact]
    public void Gravity_is_not_a_tilt()
    {
        host.RunFrames(10);

        Assert.Equal(0, tilt.GetSlope());
        Assert.Equal(Vector3.Zero, tilt.GetSlopeTrans());
    }

    [Fact]
    public void Acceleration_adds_up_to_a_tilt()
    {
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
        MotionSensor.Source = () => Gravity + new Vector3(acceleration, 0, 0);
        host.RunFrames();

        // Without a sensor, the acceleration is 0.
        MotionSensor.Source = null;
        host.RunFrames(119);
        // The tilt from the first frame remains. The sensor attributed 5% of it to gravity.
        Assert.Equal(0.95f * acceleration, tilt.GetSlopeTrans().X, 0.01f);

        host.RunFrames();
        Assert.Equal(Vector3.Zero, tilt.GetSlopeTrans());
    }
}
