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

    readonly List<Sprite> m_list_meter = [];

    /// <summary>Seconds of play since the last erase, or since tension was lost.</summary>
    float m_erase_sec;

    kx_SystemSound m_sound;
    PazzleTime m_time;
    PazzleBlockRoot m_block;
    AnimPlayer m_anim;

    public int Combo => m_combo;

    protected override void OnCreate()
    {
        m_sound = kx_uo.GetSound();
        m_time = SceneObject.Find<PazzleTime>();
        m_block = SceneObject.Find<PazzleBlockRoot>();
        m_anim = RootMeter.Get<AnimPlayer>();
    }

    protected override void OnFrame()
    {
        if (!m_time.IsBusy(true, true) || m_block.IsTouchInvalid)
            return;
        m_erase_sec += Clock.Delta;
        if (m_down_sec > 0 && m_erase_sec >= m_down_sec - kx_ManageFps.TimeTolerance)
        {
            AddValue(-m_down_value, true);
            m_erase_sec = m_combo = 0;
        }
    }

    public void InitMeter()
    {
        m_list_meter.Clear();
        for (int i = 0; i < MeterMax; i++)
            m_list_meter.Add(kx_uo.FindChildContains(RootMeter, $"_{i:00}", false).Get<Sprite>());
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
            m_combo = m_erase_sec <= m_combo_sec ? m_combo + 1 : 0;
            m_erase_sec = 0;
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
        for (int i = 0; i < m_list_meter.Count; i++)
            m_list_meter[i].Enabled = i < val;
        if (val < MeterMax || MeterMaxOn.Active)
            return;
        MeterMaxOn.SetActive(true);
        MeterMaxOff.SetActive(false);
        m_anim.Play("p_tension_gauge_fever");
        m_sound.PlayVoice("VO_TENS_MAX");
    }

    public void ResetEraseSec() => m_erase_sec = 0;

    public bool CheckBonusMode() => m_value >= m_value_bonusin;
}
