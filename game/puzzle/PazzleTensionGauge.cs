namespace Velmira;

/// <summary>
/// The tension gauge. Chains and combos raise the tension, and it drops when the player is idle. If it is high enough
/// at the end of the stage, the rhythm game follows.
/// </summary>
public class PazzleTensionGauge : Component
{
    public int MeterMax = 20;

    /// <summary>Parent of the gauge's step sprites, whose names contain their numbers.</summary>
    public SceneObject RootMeter;

    public SceneObject MeterMaxOn, MeterMaxOff;

    public int m_value;

    /// <summary>Tension needed for the rhythm game.</summary>
    public int m_value_bonusin;

    public int m_combo;

    /// <summary>Maximum time between two chains of a combo, in seconds.</summary>
    public float m_combo_sec;

    // A chain adds tension from the first combo count on, and twice as much from the second.
    public int m_combo_add, m_combo_boost;

    /// <summary>Time without a chain before tension drops, in seconds. 0 if it never drops.</summary>
    public float m_down_sec;

    public int m_down_value;

    readonly List<Sprite> stepSprites = [];

    /// <summary>Playing time since the last chain or the last drop in tension, in seconds.</summary>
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
        if (!time.IsRunningOutsideFever || board.IsTouchInvalid)
            return;

        timeSinceErase += Clock.Delta;
        if (m_down_sec > 0 && timeSinceErase >= m_down_sec - kx_ManageFps.TimeTolerance)
        {
            AddValue(-m_down_value, combo_check: true);
            timeSinceErase = 0;
            m_combo = 0;
        }
    }

    public void InitMeter()
    {
        stepSprites.Clear();
        for (int i = 0; i < MeterMax; i++)
            stepSprites.Add(kx_uo.FindChildContains(RootMeter, $"_{i:00}", reflexive: false).Get<Sprite>());
    }

    public void Setup(int score_max, int score_def, int bonus_in) => SetupGauge([score_max], score_def, bonus_in);

    public void Setup(int[] score_list, int score_def, int bonus_in) => SetupGauge(score_list, score_def, bonus_in);

    /// <summary>Sets the current tension and the minimum tension for the rhythm game.</summary>
    /// <param name="score_list">Its values are ignored. If it is empty, only the current tension is set.</param>
    public void SetupGauge(int[] score_list, int score_def, int bonus_in)
    {
        m_value = score_def;
        bool onlySetsTension = score_list.Length == 0;
        if (onlySetsTension)
            return;

        m_value_bonusin = bonus_in;
        SetMaterSprite(score_def);
    }

    public void SetupCombo(float sec, int add_combo, int boost_combo)
    {
        m_combo_sec = sec;
        m_combo_add = add_combo;
        m_combo_boost = boost_combo;
        m_combo = 0;
    }

    public void SetupDown(float sec, int val)
    {
        m_down_sec = sec;
        m_down_value = val;
    }

    /// <summary>Changes the tension.</summary>
    /// <param name="combo_check">
    /// Whether an increase comes from a chain. The chain then extends the combo, and the tension only rises if the
    /// combo is long enough.
    /// </param>
    public void AddValue(int val, bool combo_check)
    {
        bool isChain = val > 0 && combo_check;
        if (isChain)
        {
            m_combo = timeSinceErase <= m_combo_sec ? m_combo + 1 : 0;
            timeSinceErase = 0;
            val *= GetComboFactor();
        }

        if (val != 0)
            SetGaugeValue(m_value + val);
    }

    /// <summary>Returns the factor by which the current combo multiplies the tension of a chain.</summary>
    int GetComboFactor()
    {
        if (m_combo < m_combo_add)
            return 0;
        // In stages without a boost, m_combo_boost is less than m_combo_add.
        bool hasBoost = m_combo_boost >= m_combo_add;
        return hasBoost && m_combo >= m_combo_boost ? 2 : 1;
    }

    public void SetGaugeValue(int val)
    {
        m_value = Math.Min(val, MeterMax);
        SetMaterSprite(m_value);
    }

    public void SetMaterSprite(int val)
    {
        for (int i = 0; i < stepSprites.Count; i++)
            stepSprites[i].Enabled = i < val;
        bool hasJustFilled = val >= MeterMax && !MeterMaxOn.Active;
        if (hasJustFilled)
            ShowFull();
    }

    void ShowFull()
    {
        MeterMaxOn.SetActive(true);
        MeterMaxOff.SetActive(false);
        meterAnim.Play("p_tension_gauge_fever");
        sound.PlayVoice("VO_TENS_MAX");
    }

    public void ResetEraseSec() => timeSinceErase = 0;

    public bool CheckBonusMode() => m_value >= m_value_bonusin;
}
