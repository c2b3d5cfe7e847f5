namespace Velmira;

/// <summary>A level and its experience, which is always counted from the first level on.</summary>
public class kx_ParamLevel
{
    public int LEVEL_LIMIT = 100;

    /// <summary>Experience at which each level begins; levels that it lacks follow a formula.</summary>
    List<int>? ExpTable;

    public int m_level { get; private set; } = 1;

    public int m_exp { get; private set; }

    /// <summary>Experience at which the next level begins.</summary>
    public int m_exp_next { get; private set; } = 100;

    public void Init(int lv_limit, int lv, int exp, List<int>? exp_tbl)
    {
        (LEVEL_LIMIT, m_level, ExpTable) = (lv_limit, lv, exp_tbl);
        m_exp_next = GetLevelExp(lv + 1);
        m_exp = kx_u.Clampi(exp, GetLevelExp(lv), m_exp_next);
    }

    public int GetLevelExp(int level) => level < 2 ? 0
        : ExpTable != null && level <= ExpTable.Count ? ExpTable[level - 1]
        : 110 * level - 120;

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

    /// <summary>How much of the level is done, from 0 to 1.</summary>
    public float GetExpNextRate()
    {
        int begin = GetLevelExp(m_level), done = m_exp - begin;
        return done < 1 ? 0 : (float)done / (GetLevelExp(m_level + 1) - begin);
    }

    /// <summary>Rises by as many levels as the experience is enough for.</summary>
    public void AddExp(int val)
    {
        m_exp = (int)kx_u.Clampl((long)m_exp + val, 0, GetLevelExp(LEVEL_LIMIT));
        while (m_exp >= m_exp_next && AddLevel(1) > 0)
        {
        }
    }

    /// <summary>Gives the levels gained, which the limit may cut.</summary>
    public int AddLevel(int val)
    {
        int before = m_level;
        m_level = (int)kx_u.Clampl((long)m_level + val, 0, LEVEL_LIMIT);
        if (m_level != before)
            UpdateExpNext();
        return m_level - before;
    }
}
