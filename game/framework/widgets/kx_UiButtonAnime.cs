namespace Velmira;

/// <summary>
/// Plays an animation clip on another object each time <see cref="Trigger"/> is called. Can alternate between two
/// clips.
/// </summary>
public class kx_UiButtonAnime : Component
{
    public string m_target_name = "";
    public string m_animation_on = "";

    /// <summary>The second clip. If it is empty, the first clip always plays.</summary>
    public string m_animation_off = "";

    /// <summary>Whether to hide this object's children after a clip.</summary>
    public bool m_after_hide;

    /// <summary>Whether to hide the target's children after a clip.</summary>
    public bool m_after_target_hide;

    readonly kx_UiControl m_control = new();
    string m_anim_current = "";
    bool m_trigger, m_play, m_anim_on;

    protected override void OnStart() => m_control.Init(kx_uo.GetObject(m_target_name));

    protected override void OnFixedStep()
    {
        var target = m_control.GetRoot();
        var player = target == null ? null : target.Get<AnimPlayer>();
        if (target == null || player == null)
            return;

        bool isPlaying = player.IsPlaying && player.Current == m_anim_current;
        if (m_trigger)
            PlayNext(player);
        else if (m_play && !isPlaying)
            Finish(target);
    }

    public void Trigger() => m_trigger = true;

    public bool IsCurrentAnimOn() => m_anim_current == m_animation_on;

    void PlayNext(AnimPlayer player)
    {
        if (!player.Self.Active)
            m_control.SetActiveAll(true);

        bool playsSecondClip = kx_u.IsSet(m_animation_off) && m_anim_on;
        m_anim_current = playsSecondClip ? m_animation_off : m_animation_on;
        m_anim_on = !playsSecondClip;

        player.Play(m_anim_current);
        m_trigger = false;
        m_play = true;
    }

    void Finish(SceneObject target)
    {
        m_play = false;
        if (m_after_hide)
            kx_UiControl.SetDescendantsActive(Self, false);
        if (m_after_target_hide)
            kx_UiControl.SetDescendantsActive(target, false);
    }
}
