using System.Numerics;

namespace Velmira;

/// <summary>
/// Lets animation clips change text and images, play sounds and move an object relative to its initial position.
/// </summary>
public class kx_UiAnimHelper : Component
{
    public Label Label;
    public Sprite Sprite;

    /// <summary>The default sound effect for <see cref="PlaySe"/>.</summary>
    public string SeName = "";

    public SceneObject MoveTarget;
    public Vector3 MovePos;
    public bool EnableMovePos;

    Vector3 m_pos;

    protected override void OnCreate()
    {
        if (MoveTarget != null)
            m_pos = MoveTarget.Position;
    }

    protected override void OnEnable() => UpdateMoveTarget();

    protected override void OnFixedStep() => UpdateMoveTarget();

    public void ChangeLabel(string text)
    {
        if (Label != null)
            Label.Text = text;
    }

    public void ChangeSpriteName(string name)
    {
        if (Sprite != null)
            Sprite.SpriteName = name;
    }

    public void PlaySe(string se_name)
    {
        var sound = kx_SystemSound.Instance;
        if (sound != null)
            sound.PlaySe(string.IsNullOrEmpty(se_name) ? SeName : se_name);
    }

    void UpdateMoveTarget()
    {
        if (EnableMovePos && MoveTarget != null)
            MoveTarget.Position = m_pos + MovePos;
    }
}
