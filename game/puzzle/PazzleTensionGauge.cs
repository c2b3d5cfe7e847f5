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

    public int Combo => m_combo;

    public void InitMeter()
    {
    }

    public void Setup(int score_max, int score_def, int bonus_in) => SetupGauge([score_max], score_def, bonus_in);

    public void Setup(int[] score_list, int score_def, int bonus_in) => SetupGauge(score_list, score_def, bonus_in);

    public void SetupGauge(int[] score_list, int score_def, int bonus_in)
    {
    }

    public void SetupCombo(float sec, int add_combo, int boost_combo)
    {
    }

    public void SetupDown(float sec, int val)
    {
    }

    /// <param name="combo_check">An erase: it counts for the combo.</param>
    public void AddValue(int val, bool combo_check)
    {
    }

    public void SetGaugeValue(int val)
    {
    }

    public void SetMaterSprite(int val)
    {
    }

    public void ResetEraseSec()
    {
    }

    public bool CheckBonusMode() => m_value >= m_value_bonusin;

    public void Reset(int reset_score)
    {
    }
}
