namespace Velmira;

/// <summary>A level and the total experience points earned since the first level.</summary>
public class kx_ParamLevel
{
    public int LEVEL_LIMIT = 100;

    /// <summary>Total experience needed to reach each level. Levels missing from the table use a formula.</summary>
    List<int>? ExpTable;

    public int m_level { get; private set; } = 1;

    public int m_exp { get; private set; }

    /// <summary>Total experience at which the next level is reached.</summary>
    public int m_exp_next { get; private set; } = 100;

    public void Init(int lv_limit, int lv, int exp, List<int>? exp_tbl)
    {
        LEVEL_LIMIT = lv_limit;
        m_level = lv;
        ExpTable = exp_tbl;
        m_exp_next = GetLevelExp(lv + 1);
        m_exp = kx_u.Clampi(exp, GetLevelExp(lv), m_exp_next);
    }

    public int GetLevelExp(int level)
    {
        if (level < 2)
            return 0;

        bool isInTable = ExpTable != null && level <= ExpTable.Count;
        if (isInTable)
            return ExpTable![level - 1];

        const int Level2Exp = 100, ExpPerFurtherLevel = 110;
        return Level2Exp + (level - 2) * ExpPerFurtherLevel;
    }

    public void SetExpTable(List<int>? exp_tbl)
    {
        ExpTable = exp_tbl;
        UpdateExpNext();
    }

    public void UpdateExpNext()
    {
        m_exp_next = GetLevelExp(m_level + 1);
        m_exp = Math.Max(m_exp, GetLevelExp(m_level));
    }

    public int GetExpNextNeed() => m_exp_next - m_exp;

    /// <summary>Progress within the current level, from 0 to 1.</summary>
    public float GetExpNextRate()
    {
        int levelStart = GetLevelExp(m_level);
        int earned = m_exp - levelStart;
        int needed = GetLevelExp(m_level + 1) - levelStart;
        return earned < 1 ? 0 : (float)earned / needed;
    }

    /// <summary>Adds experience points and levels up if there are enough.</summary>
    public void AddExp(int val)
    {
        m_exp = (int)kx_u.Clampl((long)m_exp + val, 0, GetLevelExp(LEVEL_LIMIT));
        while (m_exp >= m_exp_next)
        {
            int gained = AddLevel(1);
            if (gained <= 0)
                return;
        }
    }

    /// <summary>Returns the number of levels gained. The level can't exceed <see cref="LEVEL_LIMIT"/>.</summary>
    public int AddLevel(int val)
    {
        int before = m_level;
        m_level = (int)kx_u.Clampl((long)m_level + val, 0, LEVEL_LIMIT);
        if (m_level != before)
            UpdateExpNext();
        return m_level - before;
    }
}
