using System.Numerics;

namespace Velmira;

/// <summary>
/// Converts camera rotations between quaternions and Euler angles. The angles are in degrees, and the rotation order is
/// y, x, z. An unrotated camera looks along the positive z axis.
/// </summary>
static class EulerAngles
{
    const float DegreesToRadians = MathF.PI / 180;

    /// <summary>
    /// The camera is considered to be looking straight up or down if the absolute value of its view direction's y
    /// component exceeds this. Rotations around y and z then have the same effect (gimbal lock).
    /// </summary>
    const float GimbalLockThreshold = 0.99999f;

    internal static Quaternion ToQuaternion(Vector3 angles) =>
        Quaternion.CreateFromYawPitchRoll(angles.Y * DegreesToRadians, angles.X * DegreesToRadians, angles.Z * DegreesToRadians);

    internal static Vector3 FromQuaternion(Quaternion rotation)
    {
        var right = Vector3.Transform(Vector3.UnitX, rotation);
        var up = Vector3.Transform(Vector3.UnitY, rotation);
        var forward = Vector3.Transform(Vector3.UnitZ, rotation);

        var angles = new Vector3(MathF.Asin(Math.Clamp(-forward.Y, -1, 1)), 0, 0);
        if (MathF.Abs(forward.Y) > GimbalLockThreshold)
        {
            angles.Y = MathF.Atan2(-right.Z, right.X);
        }
        else
        {
            angles.Y = MathF.Atan2(forward.X, forward.Z);
            angles.Z = MathF.Atan2(right.Y, up.Y);
        }

        return angles / DegreesToRadians;
    }

    /// <summary>Returns the rotation of a camera that looks in the given direction.</summary>
    internal static Vector3 FromDirection(Vector3 direction)
    {
        float horizontalLength = new Vector2(direction.X, direction.Z).Length();
        float x = -MathF.Atan2(direction.Y, horizontalLength);
        float y = MathF.Atan2(direction.X, direction.Z);
        return new Vector3(x, y, 0) / DegreesToRadians;
    }
}
