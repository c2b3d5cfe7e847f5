using System.Numerics;

namespace Velmira;

/// <summary>What is called out over the board: START and FINISH, the last seconds, numbers that pop up.</summary>
public class PazzlePanelFront : Component
{
    public enum AnimType
    {
        START, FINISH, VALUE,
    }

    /// <summary>The last seconds that are spoken.</summary>
    const int VoiceStart = 3;

    /// <summary>Farther from the middle a number would be cut by the edge of the screen.</summary>
    const float PopUpReach = 210;

    public Label LabelScoreAdd, LabelCombo, LabelGatherPoint, LabelCountDown;

    /// <summary>By <see cref="AnimType"/>.</summary>
    public AnimPlayer[] AnimArray = [];

    public Vector2 LabelScoreAddOffset, LabelComboOffset, LabelGatherPointOffset;

    /// <summary>Seconds left at which the countdown begins to show.</summary>
    public int CountDownStart = 5;

    /// <summary>Where the numbers stand that come without a place.</summary>
    Vector2 m_score_pos_def, m_combo_pos_def;

    /// <summary>The players of the numbers that are on the screen.</summary>
    AnimPlayer? m_anim_score, m_anim_combo, m_anim_gather;

    AnimPlayer? m_anim_play;
    Action? m_anim_callback;

    /// <summary>The animation has been on the screen for a frame; until then its time tells nothing.</summary>
    bool m_anim_check;

    /// <summary>The voice after which the start is called.</summary>
    AudioSource? m_audio_start;

    kx_SystemSound m_sound;
    PazzleTensionGauge m_tension;
    PazzleLocus m_locus;
    PazzleScore m_score;

    protected override void OnCreate()
    {
        m_sound = kx_uo.GetSound();
        m_tension = SceneObject.Find<PazzleTensionGauge>();
        m_locus = SceneObject.Find<PazzleLocus>();
        m_score = SceneObject.Find<PazzleScore>();
        m_score_pos_def = PlaceOf(LabelScoreAdd);
        m_combo_pos_def = PlaceOf(LabelCombo);
    }

    protected override void OnStart()
    {
        foreach (var anim in AnimArray)
            anim.Self.SetActive(false);
        foreach (var label in (Label[])[LabelScoreAdd, LabelCombo, LabelGatherPoint, LabelCountDown])
            label.Self.SetActive(false);
    }

    protected override void OnFixedStep()
    {
        if (m_audio_start == null || m_audio_start.IsPlaying)
            return;
        m_audio_start = null;
        m_sound.PlayVoice("VO_PAZ_START");
    }

    protected override void OnFrame()
    {
        if (m_anim_play != null && !IsPlayAnim())
        {
            m_anim_play.Self.SetActive(false);
            m_anim_play = null;
            Once.Run(ref m_anim_callback);
        }
        HidePopUp(ref m_anim_score);
        HidePopUp(ref m_anim_combo);
        HidePopUp(ref m_anim_gather);
    }

    protected override void OnLateFrame() => m_anim_check = m_anim_play != null;

    /// <param name="callback">Runs when the animation ends, unless another one begins before.</param>
    public void PlayAnim(AnimType type, Action? callback)
    {
        if ((int)type >= AnimArray.Length)
            return;
        if (m_anim_play != null)
            m_anim_play.Self.SetActive(false);
        m_anim_play = AnimArray[(int)type];
        m_anim_callback = callback;
        m_anim_check = false;
        m_anim_play.Self.SetActive(true);
        m_anim_play.Play("Play");
        if (type == AnimType.START && m_sound != null)
            m_audio_start = m_sound.PlayVoice("VO_PAZ_READY");
    }

    /// <summary>START or FINISH is on the screen.</summary>
    public bool IsPlayAnim() => m_anim_play != null && (!m_anim_check || m_anim_play.NormalizedTime < 1);

    public void PlayCountDown(int count)
    {
        bool shown = count >= 1 && count <= CountDownStart;
        LabelCountDown.Self.SetActive(shown);
        if (!shown)
            return;
        LabelCountDown.Text = count.ToString();
        var tween = LabelCountDown.Get<TweenScale>();
        if (tween != null)
            tween.Restart();
        if (count <= VoiceStart && m_sound != null)
            m_sound.PlayVoice("VO_COUNT_" + LabelCountDown.Text);
    }

    public void PlayScoreAdd(string head, int val) => PlayScoreAdd(head, val, m_score_pos_def - LabelScoreAddOffset);

    /// <summary>The number flies on to the score, which then counts up.</summary>
    public void PlayScoreAdd(string head, int val, Vector2 pos)
    {
        string text = val == 0 ? head : head + val.ToString("+0;-0");
        m_anim_score = PopUp(LabelScoreAdd, text, pos + LabelScoreAddOffset);
        m_locus.PlayScore(pos, m_score.UpdateScoreLabel);
    }

    public void PlayCombo() => PlayCombo(m_combo_pos_def - LabelComboOffset);

    public void PlayCombo(Vector2 pos) => PlayCombo(m_tension.Combo, pos);

    public void PlayCombo(int combo, Vector2 pos)
    {
        if (combo >= 2)
            m_anim_combo = PopUp(LabelCombo, combo.ToString() + " ｺﾝﾎﾞ", pos + LabelComboOffset);
    }

    public void PlayGatherPoint(string head, int val, Vector2 pos) =>
        m_anim_gather = PopUp(LabelGatherPoint, head + "+" + val, pos + LabelGatherPointOffset);

    static Vector2 PlaceOf(Label label) => new(label.Self.Position.X, label.Self.Position.Y);

    static AnimPlayer PopUp(Label label, string text, Vector2 pos)
    {
        label.Text = text;
        label.Self.Position = new Vector3(kx_u.Clamp(pos.X, -PopUpReach, PopUpReach), pos.Y, label.Self.Position.Z);
        label.Self.SetActive(true);
        var anim = label.Get<AnimPlayer>();
        anim.Play("Play");
        return anim;
    }

    static void HidePopUp(ref AnimPlayer? anim)
    {
        if (anim == null || anim.NormalizedTime < 1)
            return;
        anim.Self.SetActive(false);
        anim = null;
    }
}
