namespace Velmira;

public static partial class kx_NetworkUserData
{
    /// <summary>The local player's profile.</summary>
    public class MainData
    {
        public string name = "Nanashi";
        public int level = 1;

        /// <summary>Experience within the current level.</summary>
        public int exp;
        public int hp = 100, hp_max = 100;

        /// <summary>Whether the player chose the name. If false, the name is generated from the slot number.</summary>
        public bool approved;
        public bool login, access_bonus;

        public void Reset()
        {
            name = "Nanashi";
            level = 1;
            exp = 0;
            hp = hp_max = 100;
            approved = login = access_bonus = false;
        }
    }

    /// <param name="param">Unused.</param>
    public static void SetMainToPersonal(int param)
    {
        m_mine.name = m_main.name;
        m_mine.level = m_main.level;
        m_mine.hp = m_main.hp;
        m_mine.hp_max = m_main.hp_max;
    }

    /// <summary>
    /// Copies the local player's hit points from their slot. Returns false if the player isn't seated.
    /// </summary>
    public static bool SetPersonalToMine()
    {
        int user = IsValidSeat(m_mine.seat) ? m_room.seat_user[m_mine.seat] : -1;
        if (!IsValidSlot(user))
            return false;
        m_mine.hp = m_personal[user].hp;
        return true;
    }

    /// <summary>Copies the local player's current hit points to the profile.</summary>
    public static void SetPersonalToMain()
    {
        SetPersonalToMine();
        m_main.hp = m_mine.hp;
    }

    public static int GetNextExp() => GetNextExp(m_main.level);

    /// <summary>Experience needed to complete a level.</summary>
    public static int GetNextExp(int level) => (10 * level + 40) * (level - 1) + 100;

    /// <summary>Returns the number of levels gained.</summary>
    public static int AddExp(int exp)
    {
        int remainingExp = m_main.exp + exp;
        int gainedLevels = 0;
        while (remainingExp >= GetNextExp(m_main.level + gainedLevels))
        {
            remainingExp -= GetNextExp(m_main.level + gainedLevels);
            gainedLevels++;
        }

        if (gainedLevels > 0)
            LevelUp(gainedLevels, remainingExp);
        else
            m_main.exp = remainingExp;

        return gainedLevels;
    }

    public static void LevelUp(int level_add, int exp)
    {
        m_main.level += level_add;
        m_main.exp = exp;
        SetLevelStatus();
        SetMainToPersonal(param: 0);
    }

    /// <summary>Sets the maximum hit points for the current level and restores the player to full health.</summary>
    public static void SetLevelStatus() => m_main.hp = m_main.hp_max = 20 * m_main.level + 80;
}
