using System.Numerics;

namespace Velmira;

/// <summary>Lets animation clips move an object relative to its initial position.</summary>
public class kx_SimpleMove : Component
{
    public Vector3 AddPos;

    Vector3 m_local_pos;

    protected override void OnCreate() => m_local_pos = Self.Position;

    protected override void OnLateFrame() => Self.Position = m_local_pos + AddPos;
}
