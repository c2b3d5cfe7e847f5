namespace Velmira;

/// <summary>Rises with erases and combos, falls with idleness, and opens the rhythm part.</summary>
public class PazzleTensionGauge : Component
{
    public int MeterMax = 20;

    /// <summary>Its children, numbered in their names, are the steps.</summary>
    public SceneObject RootMeter;

    public SceneObject MeterMaxOn, MeterMaxOff;

    public int m_value;

    /// <summary>From this value on the rhythm part follows.</summary>
    public int m_value_bonusin;

    public int m_combo;

    /// <summary>Longest gap in seconds between two erases of a combo.</summary>
    public float m_combo_sec;

    /// <summary>From this combo on an erase adds tension, and from the other on it adds double.</summary>
    public int m_combo_add, m_combo_boost;

    /// <summary>Seconds without an erase after which tension is lost; 0 never.</summary>
    public float m_down_sec;

    public int m_down_value;

    readonly List<Sprite> steps = [];

    /// <summary>Seconds of play since the last erase, or since tension was lost.</summary>
    float timeSinceErase;

    kx_SystemSound sound;
    PazzleTime time;
    PazzleBlockRoot board;
    AnimPlayer meterAnim;

    public int Combo => m_combo;

    protected override void OnCreate()
    {
        sound = kx_uo.GetSound();
        time = SceneObject.Find<PazzleTime>();
        board = SceneObject.Find<PazzleBlockRoot>();
        meterAnim = RootMeter.Get<AnimPlayer>();
    }

    protected override void OnFrame()
    {
        if (!time.IsBusy(true, true) || board.IsTouchInvalid)
            return;
        timeSinceErase += Clock.Delta;
        if (m_down_sec > 0 && timeSinceErase >= m_down_sec - kx_ManageFps.TimeTolerance)
        {
            AddValue(-m_down_value, true);
            timeSinceErase = m_combo = 0;
        }
    }

    public void InitMeter()
    {
        steps.Clear();
        for (int i = 0; i < MeterMax; i++)
            steps.Add(kx_uo.FindChildContains(RootMeter, $"_{i:00}", false).Get<Sprite>());
    }

    public void Setup(int score_max, int score_def, int bonus_in) => SetupGauge([score_max], score_def, bonus_in);

    public void Setup(int[] score_list, int score_def, int bonus_in) => SetupGauge(score_list, score_def, bonus_in);

    /// <summary>The gauge keeps its own steps, whatever the scores are.</summary>
    /// <param name="score_list">Without any, only the value is taken.</param>
    public void SetupGauge(int[] score_list, int score_def, int bonus_in)
    {
        m_value = score_def;
        if (score_list.Length == 0)
            return;
        m_value_bonusin = bonus_in;
        SetMaterSprite(score_def);
    }

    public void SetupCombo(float sec, int add_combo, int boost_combo) =>
        (m_combo_sec, m_combo_add, m_combo_boost, m_combo) = (sec, add_combo, boost_combo, 0);

    public void SetupDown(float sec, int val) => (m_down_sec, m_down_value) = (sec, val);

    /// <param name="combo_check">An erase: it counts for the combo.</param>
    public void AddValue(int val, bool combo_check)
    {
        if (val > 0 && combo_check)
        {
            m_combo = timeSinceErase <= m_combo_sec ? m_combo + 1 : 0;
            timeSinceErase = 0;
            if (m_combo < m_combo_add)
                return;
            if (m_combo_boost >= m_combo_add && m_combo >= m_combo_boost)
                val *= 2;
        }
        if (val != 0)
            SetGaugeValue(m_value + val);
    }

    public void SetGaugeValue(int val)
    {
        m_value = Math.Min(val, MeterMax);
        SetMaterSprite(m_value);
    }

    public void SetMaterSprite(int val)
    {
        for (int i = 0; i < steps.Count; i++)
            steps[i].Enabled = i < val;
        if (val < MeterMax || MeterMaxOn.Active)
            return;
        MeterMaxOn.SetActive(true);
        MeterMaxOff.SetActive(false);
        meterAnim.Play("p_tension_gauge_fever");
        sound.PlayVoice("VO_TENS_MAX");
    }

    public void ResetEraseSec() => timeSinceErase = 0;

    public bool CheckBonusMode() => m_value >= m_value_bonusin;
}
