namespace Velmira;

public static partial class kx_NetworkUserData
{
    public class RoomInfo
    {
        /// <summary>The player slot for each seat. −1 if the seat is empty.</summary>
        public int[] seat_user = CreateEmptySeats();

        /// <summary>The seat requested by the local player. −1 if there is none.</summary>
        public int seat_reserve = -1;
        public int phase, param, rand_seed, rate;

        /// <summary>Time sent by the host, in seconds.</summary>
        public float time;

        /// <summary>Whether anything changed at the table. Reset by the code that displays the table.</summary>
        public bool seat_update;

        /// <summary>Whether another player has just retaken their seat after all seats were cleared.</summary>
        public bool reset_update;

        /// <summary>Whether a seat was taken. Reset by the code that displays the table.</summary>
        public bool reserve_update;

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

    /// <summary>Fills a player slot and gives the player a seat. Returns false if the slot is taken.</summary>
    public static bool SetSeatUser(
        int num, string name, int level, int hp, int hp_max, int seat, bool net_enable, int rand, bool force_set)
    {
        if (!IsValidSeat(seat) || !IsValidSlot(num))
            return false;
        if (!SetPersonal((uint)num, name, level, hp, hp_max, seat, net_enable, rand, force_set))
            return false;

        m_room.seat_user[seat] = num;
        m_room.reset_update = force_set;

        bool isSeatOfLocalPlayer = seat == m_room.seat_reserve;
        if (isSeatOfLocalPlayer)
        {
            m_mine.seat = seat;
            m_room.seat_reserve = -1;
            m_room.reset_update = false;
        }

        m_room.seat_update = m_room.reserve_update = true;
        return true;
    }

    /// <summary>Frees a seat. Returns false if it is already empty.</summary>
    public static bool LeaveSeatUser(int seat)
    {
        if (!IsValidSeat(seat) || !IsValidSlot(m_room.seat_user[seat]))
            return false;

        var player = m_personal[m_room.seat_user[seat]];
        player.exist = false;
        player.seat = -1;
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

    /// <summary>Fills the empty seats with AI players until all seats or all player slots are taken.</summary>
    /// <param name="param">Unused.</param>
    public static void FillSeatAi(int level, int param)
    {
        int hp = 10 * level + 100;
        for (int seat = 0; seat < SEAT_LIMIT; seat++)
        {
            if (m_room.seat_user[seat] >= 0)
                continue;

            int slot = Array.FindIndex(m_personal, static player => !player.exist);
            if (slot < 0)
                return;

            SetPersonal((uint)slot, "AI " + slot, level, hp, hp, seat, net_enable: false, rand: 0);
            m_room.seat_user[seat] = slot;
        }
    }

    /// <summary>Clears all seats. Returns the seat that the local player had.</summary>
    /// <param name="check_dis">Whether players who have left the game keep their seats.</param>
    public static int ResetSeat(bool check_dis)
    {
        int ownSeat = m_mine.seat;
        m_mine.seat = -1;

        // Go by the room's list of seats: the players' own seat numbers can be outdated if a slot was overwritten.
        if (check_dis)
            m_room.seat_user = Array.ConvertAll(m_room.seat_user, static user => HasLeft(user) ? user : -1);
        else
            m_room.ResetSeat();

        foreach (var player in m_personal)
        {
            bool keepsSeat = check_dis && player.net.disconnect;
            if (!keepsSeat)
                player.seat = -1;
        }

        return ownSeat;
    }

    static bool HasLeft(int user) => IsValidSlot(user) && m_personal[user].net.disconnect;

    internal static bool IsValidSeat(int seat) => seat is >= 0 and < SEAT_LIMIT;
}
