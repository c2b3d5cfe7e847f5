using System.Numerics;

namespace Velmira;

/// <summary>Stays at a distance from another object.</summary>
public class kx_ObjectFollow : Component
{
    public SceneObject m_target;

    /// <summary>Finds the target when none is set. It is searched for in every step.</summary>
    public string m_target_name = "";

    /// <summary>Something below the named object, instead of it.</summary>
    public string m_child_name = "";

    /// <summary>Writes the own place below the parent, not in the world.</summary>
    public bool m_local_self;

    /// <summary>Reads the target's place below its parent, not in the world.</summary>
    public bool m_local_target;

    public bool m_sync_rotate;
    public Vector3 m_offset;

    bool m_stop;

    protected override void OnEnable() => UpdateTarget();

    protected override void OnFixedStep()
    {
        if (!m_stop)
            UpdateTarget();
    }

    public void SetStop(bool flag) => m_stop = flag;

    public bool GetStop() => m_stop;

    public void UpdateTarget()
    {
        var target = m_target != null ? m_target : FindTarget();
        if (target == null)
            return;
        var position = (m_local_target ? target.Position : target.WorldPosition) + m_offset;
        if (m_local_self)
            Self.Position = position;
        else
            Self.WorldPosition = position;
        if (m_sync_rotate)
            Self.WorldAngles = target.WorldAngles;
    }

    SceneObject FindTarget()
    {
        var named = kx_uo.GetObject(m_target_name);
        var child = named == null ? null : kx_uo.FindChild(named, m_child_name, true);
        return child == null ? named! : child;
    }
}
