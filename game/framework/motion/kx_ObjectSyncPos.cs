using System.Numerics;

namespace Velmira;

/// <summary>Takes its place from that of another object, both below their parents.</summary>
public class kx_ObjectSyncPos : Component
{
    public SceneObject Target;
    public Vector3 Offset;

    /// <summary>Stretches the target's way; an axis with 0 keeps its own place and moves on by the offset in every step.</summary>
    public Vector3 Rate = Vector3.One;

    protected override void OnFixedStep()
    {
        if (Target == null)
            return;
        var (own, there) = (Self.Position, Target.Position * Rate);
        Self.Position = Offset + new Vector3(
            Rate.X == 0 ? own.X : there.X, Rate.Y == 0 ? own.Y : there.Y, Rate.Z == 0 ? own.Z : there.Z);
    }
}
