using System.Numerics;

namespace Velmira;

/// <summary>Lets animation clips scale an object relative to its initial size.</summary>
public class kx_SimpleScale : Component
{
    public Vector3 MultScale = Vector3.One;

    Vector3 m_local_scale;

    protected override void OnCreate() => m_local_scale = Self.Scale;

    protected override void OnLateFrame() => Self.Scale = m_local_scale * MultScale;
}
