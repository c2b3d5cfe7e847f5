using System.Numerics;

namespace Velmira;

/// <summary>Turns of a camera in space: about y first, then about its own x, then about its own z. It looks along z.</summary>
static class CameraTurn
{
    const float Degree = MathF.PI / 180;

    /// <summary>A look this close to straight up or down has no side to tell the other turns by.</summary>
    const float Upright = 0.99999f;

    internal static Quaternion Of(Vector3 angles) =>
        Quaternion.CreateFromYawPitchRoll(angles.Y * Degree, angles.X * Degree, angles.Z * Degree);

    internal static Vector3 Angles(Quaternion turn)
    {
        var (right, up, ahead) = (Vector3.Transform(Vector3.UnitX, turn), Vector3.Transform(Vector3.UnitY, turn), Vector3.Transform(Vector3.UnitZ, turn));
        float pitch = MathF.Asin(Math.Clamp(-ahead.Y, -1, 1));
        return (MathF.Abs(ahead.Y) > Upright
            ? new Vector3(pitch, MathF.Atan2(-right.Z, right.X), 0)
            : new Vector3(pitch, MathF.Atan2(ahead.X, ahead.Z), MathF.Atan2(right.Y, up.Y))) / Degree;
    }

    /// <summary>The angles that look along a direction.</summary>
    internal static Vector3 Toward(Vector3 direction) =>
        new Vector3(-MathF.Atan2(direction.Y, new Vector2(direction.X, direction.Z).Length()), MathF.Atan2(direction.X, direction.Z), 0) / Degree;
}
