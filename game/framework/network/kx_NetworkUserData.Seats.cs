namespace Velmira;

public static partial class kx_NetworkUserData
{
    public class RoomInfo
    {
        /// <summary>The place that sits on each seat; −1 for an empty one.</summary>
        public int[] seat_user = CreateEmptySeats();

        /// <summary>The seat that the player has asked for; −1 for none.</summary>
        public int seat_reserve = -1;
        public int phase, param, rand_seed, rate;

        /// <summary>Seconds that the host has told.</summary>
        public float time;

        /// <summary>What changed at the table: anything, by force, a seat taken. Whoever shows it clears it.</summary>
        public bool seat_update, reset_update, reserve_update;

        public void Reset()
        {
            phase = param = rand_seed = 0;
            time = 0;
            ResetSeat();
        }

        public void ResetSeat()
        {
            seat_user = CreateEmptySeats();
            seat_reserve = -1;
            ResetSeatUpdate();
        }

        public void ResetSeatUpdate() => seat_update = reset_update = reserve_update = false;

        public void SetTime(float sec) => time = sec;

        static int[] CreateEmptySeats() => [.. Enumerable.Repeat(-1, SEAT_LIMIT)];
    }

    /// <summary>Fills a place and sits down; false when the place is taken.</summary>
    public static bool SetSeatUser(
        int num, string name, int level, int hp, int hp_max, int seat, bool net_enable, int rand, bool force_set)
    {
        if (!IsValidSeat(seat) || !IsValidSlot(num) || !SetPersonal((uint)num, name, level, hp, hp_max, seat, net_enable, rand, force_set))
            return false;
        m_room.seat_user[seat] = num;
        m_room.reset_update = force_set;
        if (seat == m_room.seat_reserve)
        {
            m_mine.seat = seat;
            m_room.seat_reserve = -1;
            m_room.reset_update = false;
        }
        m_room.seat_update = m_room.reserve_update = true;
        return true;
    }

    /// <summary>False when nobody sits there.</summary>
    public static bool LeaveSeatUser(int seat)
    {
        if (!IsValidSeat(seat) || !IsValidSlot(m_room.seat_user[seat]))
            return false;
        var player = m_personal[m_room.seat_user[seat]];
        (player.exist, player.seat) = (false, -1);
        m_room.seat_user[seat] = -1;
        if (seat == m_mine.seat)
        {
            m_mine.seat = -1;
            SetPersonalToMain();
        }
        m_room.seat_update = true;
        m_room.reset_update = false;
        return true;
    }

    /// <summary>Lets the machine play on all empty seats, as far as there are places.</summary>
    /// <param name="param">Changes nothing.</param>
    public static void FillSeatAi(int level, int param)
    {
        int hp = 10 * level + 100;
        for (int seat = 0; seat < SEAT_LIMIT; seat++)
        {
            int slot = Array.FindIndex(m_personal, static player => !player.exist);
            if (m_room.seat_user[seat] >= 0 || slot < 0)
                continue;
            SetPersonal((uint)slot, "AI " + slot, level, hp, hp, seat, false, 0);
            m_room.seat_user[seat] = slot;
        }
    }

    /// <summary>Everybody stands up. Gives the player's own seat.</summary>
    /// <param name="check_dis">Players who left the game keep their seats.</param>
    public static int ResetSeat(bool check_dis)
    {
        if (!check_dis)
            m_room.ResetSeat();
        // Not by the players' own seats: whoever was moved by force may hold two.
        m_room.seat_user = Array.ConvertAll(m_room.seat_user, static user => IsValidSlot(user) && m_personal[user].net.disconnect ? user : -1);
        foreach (var player in m_personal)
        {
            if (!check_dis || !player.net.disconnect)
                player.seat = -1;
        }
        int ownSeat = m_mine.seat;
        m_mine.seat = -1;
        return ownSeat;
    }

    internal static bool IsValidSeat(int seat) => seat is >= 0 and < SEAT_LIMIT;
}
