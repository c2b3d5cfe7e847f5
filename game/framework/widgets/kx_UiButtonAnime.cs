namespace Velmira;

/// <summary>Plays a clip of another object for each <see cref="Trigger"/>, or two clips in turn.</summary>
public class kx_UiButtonAnime : Component
{
    public string m_target_name = "";
    public string m_animation_on = "";

    /// <summary>Played every second time; "" always plays the first clip.</summary>
    public string m_animation_off = "";

    /// <summary>Hides what is below the own object after a clip.</summary>
    public bool m_after_hide;

    /// <summary>Hides what is below the target after a clip.</summary>
    public bool m_after_target_hide;

    readonly kx_UiControl m_control = new();
    string m_anim_current = "";
    bool m_trigger, m_play, m_anim_on;

    protected override void OnStart() => m_control.Init(kx_uo.GetObject(m_target_name));

    protected override void OnFixedStep()
    {
        var target = m_control.GetRoot();
        var player = target == null ? null : target.Get<AnimPlayer>();
        if (player == null)
            return;
        if (m_trigger)
            PlayNext(player);
        else if (m_play && !(player.Playing && player.Current == m_anim_current))
            Finish();
    }

    public void Trigger() => m_trigger = true;

    public bool IsCurrentAnimOn() => m_anim_current == m_animation_on;

    void PlayNext(AnimPlayer player)
    {
        if (!player.Self.Active)
            m_control.SetActiveAll(true);
        bool off = m_animation_off.Length > 1 && m_anim_on;
        m_anim_current = off ? m_animation_off : m_animation_on;
        m_anim_on = !off;
        player.Play(m_anim_current);
        m_trigger = false;
        m_play = true;
    }

    void Finish()
    {
        m_play = false;
        if (m_after_hide)
        {
            var control = new kx_UiControl();
            control.Init(Self);
            control.SetActive(false);
        }
        if (m_after_target_hide)
            m_control.SetActive(false);
    }
}
