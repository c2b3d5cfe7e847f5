using System.Numerics;

namespace Velmira;

/// <summary>Text in front of the board: START and FINISH, the countdown, and numbers that pop up.</summary>
public class PazzlePanelFront : Component
{
    public enum AnimType
    {
        START, FINISH, VALUE,
    }

    /// <summary>Number of seconds at the end of the countdown that a voice counts aloud.</summary>
    const int SpokenSeconds = 3;

    /// <summary>Maximum horizontal distance of a pop-up from the center. Keeps all of it on the screen.</summary>
    const float MaxPopUpX = 210;

    public Label LabelScoreAdd, LabelCombo, LabelGatherPoint, LabelCountDown;

    /// <summary>The animations, by <see cref="AnimType"/>.</summary>
    public AnimPlayer[] AnimArray = [];

    public Vector2 LabelScoreAddOffset, LabelComboOffset, LabelGatherPointOffset;

    /// <summary>Number of seconds before the end at which the countdown appears.</summary>
    public int CountDownStart = 5;

    // Positions of score and combo pop-ups that don't belong to a particular piece.
    Vector2 defaultScorePos, defaultComboPos;

    // Animations of the visible pop-ups. Null for hidden ones.
    AnimPlayer? scorePopUp, comboPopUp, gatherPopUp;

    AnimPlayer? playingAnim;
    Action? animCallback;

    /// <summary>False in an animation's first frame, because its time is still from the previous playback.</summary>
    bool isAnimTimeValid;

    /// <summary>The "ready" voice, or null if it isn't playing. The "start" voice follows when it ends.</summary>
    AudioSource? readyVoice;

    kx_SystemSound sound;
    PazzleTensionGauge tensionGauge;
    PazzleLocus trails;
    PazzleScore score;

    protected override void OnCreate()
    {
        sound = kx_uo.GetSound();
        tensionGauge = SceneObject.Find<PazzleTensionGauge>();
        trails = SceneObject.Find<PazzleLocus>();
        score = SceneObject.Find<PazzleScore>();

        defaultScorePos = GetPosition(LabelScoreAdd);
        defaultComboPos = GetPosition(LabelCombo);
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
        if (readyVoice == null || readyVoice.IsPlaying)
            return;
        readyVoice = null;
        sound.PlayVoice("VO_PAZ_START");
    }

    protected override void OnFrame()
    {
        if (playingAnim != null && !IsPlayAnim())
        {
            playingAnim.Self.SetActive(false);
            playingAnim = null;
            Once.Run(ref animCallback);
        }

        HideWhenFinished(ref scorePopUp);
        HideWhenFinished(ref comboPopUp);
        HideWhenFinished(ref gatherPopUp);
    }

    protected override void OnLateFrame() => isAnimTimeValid = playingAnim != null;

    /// <param name="callback">Called at the end, unless another animation starts first.</param>
    public void PlayAnim(AnimType type, Action? callback)
    {
        if ((int)type >= AnimArray.Length)
            return;

        if (playingAnim != null)
            playingAnim.Self.SetActive(false);

        playingAnim = AnimArray[(int)type];
        animCallback = callback;
        isAnimTimeValid = false;

        playingAnim.Self.SetActive(true);
        playingAnim.Play("Play");

        if (type == AnimType.START && sound != null)
            readyVoice = sound.PlayVoice("VO_PAZ_READY");
    }

    /// <summary>Whether START or FINISH is being shown.</summary>
    public bool IsPlayAnim() => playingAnim != null && (!isAnimTimeValid || playingAnim.NormalizedTime < 1);

    public void PlayCountDown(int count)
    {
        bool isShown = count >= 1 && count <= CountDownStart;
        LabelCountDown.Self.SetActive(isShown);
        if (!isShown)
            return;

        LabelCountDown.Text = count.ToString();
        var tween = LabelCountDown.Get<TweenScale>();
        if (tween != null)
            tween.Restart();

        if (count <= SpokenSeconds && sound != null)
            sound.PlayVoice("VO_COUNT_" + LabelCountDown.Text);
    }

    /// <summary>Hides the countdown until the next second.</summary>
    public void HideCountDown() => LabelCountDown.Self.SetActive(false);

    public void PlayScoreAdd(string head, int val) => PlayScoreAdd(head, val, defaultScorePos - LabelScoreAddOffset);

    /// <summary>
    /// Shows an added score at a position. A trail flies from there to the total score and updates it on arrival.
    /// </summary>
    /// <param name="head">Text before the score, or "".</param>
    public void PlayScoreAdd(string head, int val, Vector2 pos)
    {
        string text = val == 0 ? head : head + val.ToString("+0;-0");
        scorePopUp = ShowPopUp(LabelScoreAdd, text, pos + LabelScoreAddOffset);
        trails.PlayScore(pos, score.UpdateScoreLabel);
    }

    public void PlayCombo() => PlayCombo(defaultComboPos - LabelComboOffset);

    public void PlayCombo(Vector2 pos) => PlayCombo(tensionGauge.Combo, pos);

    public void PlayCombo(int combo, Vector2 pos)
    {
        if (combo >= 2)
            comboPopUp = ShowPopUp(LabelCombo, combo.ToString() + " ｺﾝﾎﾞ", pos + LabelComboOffset);
    }

    public void PlayGatherPoint(string head, int val, Vector2 pos) =>
        gatherPopUp = ShowPopUp(LabelGatherPoint, head + "+" + val, pos + LabelGatherPointOffset);

    static Vector2 GetPosition(Label label) => new(label.Self.Position.X, label.Self.Position.Y);

    static AnimPlayer ShowPopUp(Label label, string text, Vector2 pos)
    {
        label.Text = text;
        label.Self.Position = new Vector3(kx_u.Clamp(pos.X, -MaxPopUpX, MaxPopUpX), pos.Y, label.Self.Position.Z);
        label.Self.SetActive(true);

        var anim = label.Get<AnimPlayer>();
        anim.Play("Play");
        return anim;
    }

    static void HideWhenFinished(ref AnimPlayer? anim)
    {
        if (anim == null || anim.NormalizedTime < 1)
            return;
        anim.Self.SetActive(false);
        anim = null;
    }
}
