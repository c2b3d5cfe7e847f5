using System.Numerics;

namespace Velmira;

/// <summary>Turns of a camera in space: about y first, then about its own x, then about its own z. It looks along z.</summary>
static class EulerAngles
{
    const float DegreesToRadians = MathF.PI / 180;

    /// <summary>A look this close to straight up or down has no side to tell the other turns by.</summary>
    const float GimbalLockThreshold = 0.99999f;

    internal static Quaternion ToQuaternion(Vector3 angles) =>
        Quaternion.CreateFromYawPitchRoll(angles.Y * DegreesToRadians, angles.X * DegreesToRadians, angles.Z * DegreesToRadians);

    internal static Vector3 FromQuaternion(Quaternion rotation)
    {
        var (right, up, forward) = (Vector3.Transform(Vector3.UnitX, rotation), Vector3.Transform(Vector3.UnitY, rotation), Vector3.Transform(Vector3.UnitZ, rotation));
        float pitch = MathF.Asin(Math.Clamp(-forward.Y, -1, 1));
        return (MathF.Abs(forward.Y) > GimbalLockThreshold
            ? new Vector3(pitch, MathF.Atan2(-right.Z, right.X), 0)
            : new Vector3(pitch, MathF.Atan2(forward.X, forward.Z), MathF.Atan2(right.Y, up.Y))) / DegreesToRadians;
    }

    /// <summary>The angles that look along a direction.</summary>
    internal static Vector3 FromDirection(Vector3 direction) =>
        new Vector3(-MathF.Atan2(direction.Y, new Vector2(direction.X, direction.Z).Length()), MathF.Atan2(direction.X, direction.Z), 0) / DegreesToRadians;
}
