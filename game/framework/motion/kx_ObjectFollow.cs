using System.Numerics;

namespace Velmira;

/// <summary>Keeps its object at a fixed offset from another object.</summary>
public class kx_ObjectFollow : Component
{
    public SceneObject m_target;

    /// <summary>
    /// Name of the target, used if <see cref="m_target"/> isn't set. The object is looked up in every step.
    /// </summary>
    public string m_target_name = "";

    /// <summary>
    /// If the object called <see cref="m_target_name"/> has a child with this name, the child is followed instead.
    /// </summary>
    public string m_child_name = "";

    /// <summary>Whether to set this object's local position instead of its world position.</summary>
    public bool m_local_self;

    /// <summary>Whether to use the target's local position instead of its world position.</summary>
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

    SceneObject? FindTarget()
    {
        var named = kx_uo.GetObject(m_target_name);
        if (named == null)
            return null;
        var child = kx_uo.FindChild(named, m_child_name, reflexive: true);
        return child != null ? child : named;
    }
}
