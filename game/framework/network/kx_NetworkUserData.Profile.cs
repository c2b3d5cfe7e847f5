namespace Velmira;

public static partial class kx_NetworkUserData
{
    /// <summary>The player's own profile.</summary>
    public class MainData
    {
        public string name = "Nanashi";
        public int level = 1;

        /// <summary>Counted within the level.</summary>
        public int exp;
        public int hp = 100, hp_max = 100;

        /// <summary>The name is the player's own, and not made from the place.</summary>
        public bool approved;
        public bool login, access_bonus;

        public void Reset()
        {
            (name, level, exp, hp, hp_max) = ("Nanashi", 1, 0, 100, 100);
            approved = login = access_bonus = false;
        }
    }

    /// <param name="param">Changes nothing.</param>
    public static void SetMainToPersonal(int param) =>
        (m_mine.name, m_mine.level, m_mine.hp, m_mine.hp_max) = (m_main.name, m_main.level, m_main.hp, m_main.hp_max);

    /// <summary>Takes over the hit points of the own seat; false without one.</summary>
    public static bool SetPersonalToMine()
    {
        int user = m_mine.seat >= 0 && m_mine.seat < SEAT_LIMIT ? m_room.seat_user[m_mine.seat] : -1;
        if (!IsValidSlot(user))
            return false;
        m_mine.hp = m_personal[user].hp;
        return true;
    }

    public static void SetPersonalToMain()
    {
        SetPersonalToMine();
        m_main.hp = m_mine.hp;
    }

    public static int GetNextExp() => GetNextExp(m_main.level);

    /// <summary>Experience that it takes to leave the level.</summary>
    public static int GetNextExp(int level) => (10 * level + 40) * (level - 1) + 100;

    /// <summary>Gives the levels gained.</summary>
    public static int AddExp(int exp)
    {
        int total = m_main.exp + exp, gained = 0;
        for (int need = GetNextExp(); total >= need; need = GetNextExp(m_main.level + gained))
        {
            total -= need;
            gained++;
        }
        if (gained > 0)
            LevelUp(gained, total);
        else
            m_main.exp = total;
        return gained;
    }

    public static void LevelUp(int level_add, int exp)
    {
        m_main.level += level_add;
        m_main.exp = exp;
        SetLevelStatus();
        SetMainToPersonal(0);
    }

    /// <summary>All hit points that the level gives.</summary>
    public static void SetLevelStatus() => m_main.hp = m_main.hp_max = 20 * m_main.level + 80;
}
