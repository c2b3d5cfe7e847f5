using System.Numerics;

namespace Velmira;

/// <summary>The result of a lesson: the grade, the animated experience gauge and the new stats.</summary>
public class SceneCharaLessonAnime : CardResultAnimation
{
    /// <summary>Delay between the end of the gauge animation and the display of the new stats, in seconds.</summary>
    public float GaugeFinishWaitSec = 0.5f;

    /// <summary>Gauge units per point of experience.</summary>
    public int GaugeValueRate = 10;

    /// <summary>Factor by which the gauge moves faster if the card gains levels.</summary>
    const int LevelUpSpeedFactor = 2;

    // Sample values for testing.
    public int DebugExpAdd = 1000;
    public int DebugSuccessLevel = 1;

    public Picture TexCard;
    public Picture[] TexSubCardArray = [];

    /// <summary>Text animations for the three grades.</summary>
    public AnimPlayer[] AnimSuccessArray = [];

    public kx_UiAnimHelper AnimSuccessHelper;

    public SceneObject GaugeRoot;
    public kx_ManageValueGauge GaugeExp;
    public AnimPlayer AnimLevelUp;
    public AnimPlayer AnimLevelUpText;
    public Label LabelLevelUpFrom;
    public Label LabelLevelUpAdd;

    public SceneObject RootParam;
    public Label LabelLevelFrom;
    public Label LabelLevelTo;
    public Label LabelLuckFrom;
    public Label LabelLuckTo;
    public Label LabelIineFrom;
    public Label LabelIineTo;

    CharacterCardData m_card;

    /// <summary>Number of level-ups shown so far.</summary>
    int m_lv_add;

    /// <summary>Number of levels that the card gains.</summary>
    int m_plus_level;

    /// <summary>Remaining delay before the new stats are shown, in seconds. 0 while the gauge is moving.</summary>
    float m_wait_sec;

    /// <summary>Whether the gauge is still visible. The new stats appear afterwards.</summary>
    bool m_gauge_wait;

    /// <summary>Whether the new stats are shown and the next tap closes the result screen.</summary>
    bool m_finish_wait;

    /// <param name="card">
    /// Copy of the card before the lesson. LuckMax contains the luck after the lesson, because the result doesn't show
    /// the maximum.
    /// </param>
    /// <param name="add_exp">The experience gained, without the bonus for the grade.</param>
    /// <param name="success">The grade, from 1 to 3.</param>
    /// <returns>The experience gained, including the bonus for the grade.</returns>
    public int Setup(CharacterCardData card, CharacterCardData[]? subs, int add_exp, int success)
    {
        m_card = card;

        Root.Self.SetActive(true);
        RootParam.SetActive(false);
        AnimLevelUp.Self.SetActive(false);
        AnimLevelUpText.Self.SetActive(false);

        LabelLevelUpFrom.Text = card.Level.ToString();
        TexCard.Texture = card.LoadTexCard();

        ShowSkippableParts();
        if (subs != null)
            ShowMaterials(subs);
        ShowGrade(gradeIndex: success - 1);

        int exp = CharacterCardData.GetLessonExpSuccess(add_exp, success);
        StartGauge(exp);
        return exp;
    }

    public override void UnloadTexture()
    {
        foreach (var picture in TexSubCardArray.Append(TexCard))
        {
            CharacterData.Instance.UnloadTexture(picture.Texture);
            picture.Texture = null;
        }
    }

    protected override void OnFrame()
    {
        if (m_gauge_wait && GaugeRoot.Active)
        {
            ShowStatsAfterGauge();
        }
        else if (m_finish_wait && ScreenMain.IsScreenTapped)
        {
            m_finish_wait = false;
            StartRoutine(Finish());
        }
    }

    protected override void PlaySample() => Setup(CharacterData.Instance.GetCharaGot(0)!, null, DebugExpAdd, DebugSuccessLevel);

    protected override void Skip()
    {
        TexCard.Self.Scale = new Vector3(1, 1, 0);
        TexCard.Get<AnimPlayer>().Play("lesson_chara_card_loop");
        m_lv_add = m_plus_level;
        SetupParam();
    }

    void ShowMaterials(CharacterCardData[] cards)
    {
        for (int i = 0; i < TexSubCardArray.Length; i++)
        {
            TexSubCardArray[i].Texture = i < cards.Length ? cards[i].LoadTexCardSmall() : null;
            TexSubCardArray[i].Enabled = i < cards.Length;
        }
    }

    void ShowGrade(int gradeIndex)
    {
        int shown = kx_u.Clampi(gradeIndex, 0, AnimSuccessArray.Length - 1);
        for (int i = 0; i < AnimSuccessArray.Length; i++)
            AnimSuccessArray[i].Get<Sprite>().Enabled = i == shown;
        AnimSuccessHelper.SeName = $"LSN_SUCCESS_{gradeIndex}";
    }

    void StartGauge(int exp)
    {
        GaugeRoot.SetActive(true);
        m_lv_add = 0;
        m_plus_level = 0;
        m_wait_sec = 0;

        if (m_card.Level < m_card.LevelMax)
            AddExpToGauge(exp);
        else
            ShowFullGauge();

        GaugeExp.Stop = false;
        m_gauge_wait = true;
        m_finish_wait = false;
    }

    void AddExpToGauge(int exp)
    {
        m_plus_level = m_card.GetLevelUp(exp, out _);

        GaugeExp.Setup(max: GetGaugeMax(m_card.Level + 1), val: m_card.Exp * GaugeValueRate);
        GaugeExp.SetCallLimitOver(LevelUp);
        GaugeExp.AddValueLimitOver(exp * GaugeValueRate);

        if (m_plus_level > 0)
            GaugeExp.SetSpeed(GaugeExp.GetSpeed() * LevelUpSpeedFactor);
    }

    void ShowFullGauge()
    {
        const float FullGaugeSec = 10;
        GaugeExp.Setup(max: 100, val: 100);
        m_wait_sec = FullGaugeSec;
    }

    int GetGaugeMax(int level) => CharacterCardData.GetNeedExp(level, m_card.GrowthType, m_card.ExpBase) * GaugeValueRate;

    /// <summary>Called when the gauge is full. Continues with the next level.</summary>
    void LevelUp()
    {
        AnimLevelUp.Self.SetActive(true);
        AnimLevelUp.Play("lesson_levelup");
        Common.PlaySe("SE_DL_END");

        m_lv_add++;
        int newLevel = m_card.Level + m_lv_add;

        AnimLevelUpText.Self.SetActive(true);
        LabelLevelUpFrom.Text = newLevel.ToString();
        LabelLevelUpAdd.Text = $"+ {m_lv_add}";

        int nextLevel = newLevel + 1;
        int gaugeMax = nextLevel <= m_card.LevelMax ? GetGaugeMax(nextLevel) : 0;
        if (gaugeMax <= 0)
        {
            GaugeExp.Stop = true;
            return;
        }

        GaugeExp.SetMax(gaugeMax);
        GaugeExp.SetSpeed(GetLevelSpeed(gaugeMax));
    }

    /// <summary>
    /// Returns the gauge speed for the next level. The gauge moves at double speed, but each level takes at least ten
    /// frames.
    /// </summary>
    int GetLevelSpeed(int gaugeMax)
    {
        const int MinFrames = 10;
        int remainingExp = GaugeExp.GetLimitOver();
        int distance = Math.Min(remainingExp, gaugeMax);
        int frames = Math.Max(GaugeExp.MoveFrame / LevelUpSpeedFactor, 1);
        int maxSpeed = Math.Max(gaugeMax / MinFrames, 1);
        return kx_u.Clampi(distance / frames, 1, maxSpeed);
    }

    void ShowStatsAfterGauge()
    {
        const int FramesPerSecond = 60;
        // The delay must be positive, because 0 means that the gauge is still moving.
        const float MinWaitSec = 0.01f;

        bool hasDelayStarted = m_wait_sec > 0;
        if (!hasDelayStarted)
        {
            bool hasGaugeFinished = !GaugeExp.IsBusy() || GaugeExp.Stop;
            if (hasGaugeFinished)
                m_wait_sec = Math.Max(GaugeFinishWaitSec, MinWaitSec);
            return;
        }

        m_wait_sec -= kx_uo.GetUpdateFrame() / FramesPerSecond;
        if (m_wait_sec <= 0)
            SetupParam();
    }

    void SetupParam()
    {
        GaugeRoot.SetActive(false);
        AnimLevelUp.Self.SetActive(false);
        AnimLevelUpText.Self.SetActive(false);
        SkipButton.SetActive(false);
        RootParam.SetActive(true);

        m_card.GetLevelParam(m_lv_add, out int newPower, out _, out _);
        // The lesson screen passes the new luck in this field.
        int newLuck = m_card.LuckMax;

        ShowChange(LabelLevelFrom, m_card.Level, LabelLevelTo, m_card.Level + m_lv_add);
        ShowChange(LabelIineFrom, m_card.Power, LabelIineTo, newPower);
        ShowChange(LabelLuckFrom, m_card.Luck, LabelLuckTo, newLuck);

        m_gauge_wait = false;
        m_finish_wait = true;
    }

    static void ShowChange(Label from, int before, Label to, int after)
    {
        from.Text = $"{before:N0}";
        to.Text = $"{after:N0}";
    }
}
