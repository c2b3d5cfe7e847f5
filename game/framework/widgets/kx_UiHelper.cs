namespace Velmira;

/// <summary>
/// Shows and hides a screen by moving its panel into and out of view, so that the screen stays loaded.
/// </summary>
public class kx_UiHelper
{
    const float HiddenY = -10000;

    readonly kx_UiControl m_root = new();
    SceneObject? m_parent;
    bool m_root_active = true;

    /// <param name="def_active">Whether the screen is currently visible.</param>
    public void SetRoot(string root_name, bool def_active) => SetRootChild(null, kx_uo.GetObject(root_name), def_active);

    public void SetRootChild(SceneObject? parent, SceneObject root_child, bool def_active)
    {
        m_root.Init(root_child);
        m_parent = parent;
        m_root_active = def_active;
    }

    public SceneObject? GetRoot() => m_root.GetRoot();

    public bool GetRootActive() => m_root_active;

    public void SetRootActive(bool active)
    {
        var root = m_root.GetRoot();
        if (active == m_root_active || root == null)
            return;

        bool hasOwnCamera = m_parent == null;
        if (hasOwnCamera)
            m_root.SetActive("Camera", active, under_set: false);

        // Move the panel out of view instead of deactivating it, so that the hidden screen keeps running.
        var panel = kx_uo.FindChild(root, "Panel", reflexive: true);
        if (panel != null)
            panel.WorldPosition = panel.WorldPosition with { Y = active ? 0 : HiddenY };
        m_root_active = active;
    }
}
