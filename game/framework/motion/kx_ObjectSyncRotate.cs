using System.Numerics;

namespace Velmira;

/// <summary>Copies the rotation of another object.</summary>
public class kx_ObjectSyncRotate : Component
{
    public SceneObject Target;
    public Vector3 Offset;

    protected override void OnFixedStep()
    {
        if (Target != null)
            Self.Angles = Target.Angles + Offset;
    }
}
