using System.Numerics;

namespace Velmira;

/// <summary>Copies the local position of another object, scaled and with an offset.</summary>
public class kx_ObjectSyncPos : Component
{
    public SceneObject Target;
    public Vector3 Offset;

    /// <summary>
    /// Factor for the target's position. 0 for an axis that isn't copied. On such an axis, the object moves on its own,
    /// and the offset is its speed in units per step.
    /// </summary>
    public Vector3 Rate = Vector3.One;

    protected override void OnFixedStep()
    {
        if (Target == null)
            return;

        var position = Target.Position * Rate;
        if (Rate.X == 0)
            position.X = Self.Position.X;
        if (Rate.Y == 0)
            position.Y = Self.Position.Y;
        if (Rate.Z == 0)
            position.Z = Self.Position.Z;

        // On an axis that isn't copied, this moves the object by the offset in every step.
        Self.Position = position + Offset;
    }
}
