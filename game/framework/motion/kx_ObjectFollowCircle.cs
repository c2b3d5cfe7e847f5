namespace Velmira;

/// <summary>
/// Keeps its object at a fixed distance from a target. When the target rotates, the object circles it.
/// </summary>
public class kx_ObjectFollowCircle : Component
{
    public SceneObject m_target;

    /// <summary>Whether to set this object's local position instead of its world position.</summary>
    public bool m_local_self;

    /// <summary>
    /// Whether to use the target's local position and rotation instead of its world position and rotation.
    /// </summary>
    public bool m_local_target;

    public float m_distance = 1;

    /// <summary>Angle on the circle in degrees, relative to the target's rotation.</summary>
    public float m_degree;

    bool m_stop;

    protected override void OnFixedStep()
    {
        if (m_stop || m_target == null)
            return;

        var position = m_local_target ? m_target.Position : m_target.WorldPosition;
        var angles = m_local_target ? m_target.Angles : m_target.WorldAngles;
        var (sin, cos) = MathF.SinCos(float.DegreesToRadians(m_degree + angles.Z));
        position.X += cos * m_distance;
        position.Y += sin * m_distance;

        if (m_local_self)
            Self.Position = position;
        else
            Self.WorldPosition = position;
    }

    public void SetStop(bool flag) => m_stop = flag;

    public bool GetStop() => m_stop;
}
