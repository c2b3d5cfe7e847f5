using System.Numerics;

namespace Platform;

/// <summary>How the player moves a controller that can tell it; at rest without one. Nothing is read before the first question.</summary>
public static class MotionSensor
{
    /// <summary>The part of a frame in what counts as lasting, and so as gravity.</summary>
    const float GravityRate = 0.05f;

    static int lastReadFrame;
    static Vector3 gravity;
    static Vector3 acceleration;

    /// <summary>In multiples of the earth's gravity, which is taken out; x to the right, y up, z to the player.</summary>
    public static Vector3 Acceleration
    {
        get
        {
            if (lastReadFrame != Clock.Frame)
                Read();
            return acceleration;
        }
    }

    /// <summary>Gives all that pulls at the controller, or null without one.</summary>
    internal static Func<Vector3?>? Source { get; set; }

    internal static void Reset()
    {
        lastReadFrame = 0;
        gravity = acceleration = Vector3.Zero;
        Source = null;
    }

    static void Read()
    {
        lastReadFrame = Clock.Frame;
        if (Source == null && Device.HasWindow)
            Source = MotionController.Read;
        if (Source?.Invoke() is not { } force)
        {
            gravity = acceleration = Vector3.Zero;
            return;
        }
        gravity = gravity == Vector3.Zero ? force : Vector3.Lerp(gravity, force, GravityRate);
        acceleration = force - gravity;
    }
}
