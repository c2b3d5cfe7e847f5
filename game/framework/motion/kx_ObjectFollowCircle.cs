namespace Velmira;

/// <summary>Stays on a circle around another object and turns with it.</summary>
public class kx_ObjectFollowCircle : Component
{
    public SceneObject m_target;

    /// <summary>Writes the own place below the parent, not in the world.</summary>
    public bool m_local_self;

    /// <summary>Reads the target's place and turn below its parent, not in the world.</summary>
    public bool m_local_target;

    public float m_distance = 1;

    /// <summary>The place on the circle of a target that is not turned.</summary>
    public float m_degree;

    bool m_stop;

    protected override void OnFixedStep()
    {
        if (m_stop || m_target == null)
            return;
        var (position, angles) = m_local_target
            ? (m_target.Position, m_target.Angles) : (m_target.WorldPosition, m_target.WorldAngles);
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
