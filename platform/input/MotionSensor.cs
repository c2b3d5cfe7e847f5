using System.Numerics;

namespace Platform;

/// <summary>The motion sensor in the player's controller. It is turned on when its values are first read.</summary>
public static class MotionSensor
{
    /// <summary>How quickly the estimated gravity follows the measured acceleration, as a fraction per frame.</summary>
    const float GravitySmoothing = 0.05f;

    static int lastReadFrame;
    static Vector3 gravity;
    static Vector3 acceleration;

    /// <summary>
    /// Acceleration without gravity, in g. X points right, y up and z toward the player. Zero if there is no sensor.
    /// </summary>
    public static Vector3 Acceleration
    {
        get
        {
            if (lastReadFrame != Clock.Frame)
                ReadSensor();
            return acceleration;
        }
    }

    /// <summary>Function that returns the acceleration including gravity, or null if there is no sensor.</summary>
    internal static Func<Vector3?>? Source { get; set; }

    internal static void Reset()
    {
        lastReadFrame = 0;
        gravity = acceleration = Vector3.Zero;
        Source = null;
    }

    static void ReadSensor()
    {
        lastReadFrame = Clock.Frame;
        if (Source == null && Device.HasWindow)
            Source = MotionController.Read;

        if (Source?.Invoke() is not { } measured)
        {
            gravity = acceleration = Vector3.Zero;
            return;
        }

        gravity = gravity == Vector3.Zero ? measured : Vector3.Lerp(gravity, measured, GravitySmoothing);
        acceleration = measured - gravity;
    }
}
