using System.Numerics;

namespace Velmira;

public static partial class kx_NetworkUserData
{
    /// <summary>Connection data of a player.</summary>
    public class NetworkData
    {
        /// <summary>Identifies the player's machine.</summary>
        public string guid = "";
        public string msg = "";

        /// <summary>Index of the player's slot.</summary>
        public int user;
        public int rand_seed;
        public bool enable;

        /// <summary>Whether the player left while seated.</summary>
        public bool disconnect;

        /// <summary>Whether the message is unread.</summary>
        public bool recv_msg;

        public void Reset()
        {
            guid = msg = "";
            user = rand_seed = 0;
            enable = disconnect = recv_msg = false;
        }
    }

    /// <summary>A slot for a player.</summary>
    public class PersonalData
    {
        public readonly NetworkData net = new();
        public string name = "name", uniqueid = "54321";

        /// <summary>−1 if the player isn't seated.</summary>
        public int seat = -1;
        public int level = 1, hp = 100, hp_max = 100;

        /// <summary>The pending action and its parameter. The action is 0 if none is pending.</summary>
        public int action, param;
        public Vector3 pos;

        /// <summary>Whether the slot is taken by a player, human or AI.</summary>
        public bool exist;
        public bool keep;

        /// <summary>
        /// The most recent message. Kept after it has been read, because players who join late receive it, too.
        /// </summary>
        internal string LastMessage = "";

        /// <summary>
        /// The most recent action. Kept after it has been handled, because players who join late receive it, too.
        /// </summary>
        internal (int Action, int Param, Vector3 Pos) LastAction;

        public void Reset()
        {
            net.Reset();
            name = "name";
            uniqueid = "54321";
            seat = -1;
            level = 1;
            hp = hp_max = 100;
            action = param = 0;
            pos = Vector3.Zero;
            exist = keep = false;
            LastMessage = "";
            LastAction = default;
        }

        public void SetNetwork(string guid, int user)
        {
            net.guid = guid;
            net.user = user;
            net.enable = true;
            net.rand_seed = kx_u.Rand();
        }

        /// <summary>
        /// Clears the connection data of a player without a seat. Seated players are only marked as disconnected.
        /// </summary>
        public void DisconnectNetwork()
        {
            if (seat < 0)
                net.Reset();
            else
                net.disconnect = true;
        }

        public void SetAction(int act, int par) => SetAction(act, par, Vector3.Zero);

        public void SetAction(int act, int par, Vector3 po)
        {
            action = act;
            param = par;
            pos = po;
            LastAction = (act, par, po);
            NotifyEventObject();
        }

        public int TakeAction()
        {
            int result = action;
            action = 0;
            return result;
        }

        public void SetMessage(string msg)
        {
            net.msg = LastMessage = msg;
            net.recv_msg = true;
        }

        /// <summary>Returns the message, or null if it has already been read.</summary>
        public string? TakeMessage()
        {
            bool isNew = net.recv_msg;
            net.recv_msg = false;
            return isNew ? net.msg : null;
        }
    }

    /// <summary>
    /// Fills a slot. Taken slots are only overwritten if <paramref name="force_set"/> is true. Returns false if the
    /// slot wasn't filled.
    /// </summary>
    /// <param name="seat">−1 if the player isn't seated.</param>
    public static bool SetPersonal(
        uint num, string name, int level, int hp, int hp_max, int seat, bool net_enable, int rand, bool force_set = false)
    {
        if (!IsValidSlot(num) || (seat != -1 && !IsValidSeat(seat)))
            return false;
        if (m_personal[num].exist && !force_set)
            return false;
        SetPersonal(m_personal[num], (int)num, name, level, hp, hp_max, seat, net_enable, rand);
        return true;
    }

    public static void SetPersonal(
        PersonalData data, int num, string name, int level, int hp, int hp_max, int seat, bool net_enable, int rand)
    {
        data.name = name;
        data.level = level;
        data.hp = hp;
        data.hp_max = hp_max;
        data.seat = seat;
        data.net.user = num;
        data.net.enable = net_enable;
        data.net.rand_seed = rand;
        data.exist = true;
    }

    public static PersonalData? GetPersonal(string guid) =>
        Array.Find(m_personal, player => player.net.enable && player.net.guid == guid);

    /// <summary>Returns the first free slot and its index. Null and −1 if all slots are taken.</summary>
    public static PersonalData? GetPersonalEmpty(out int index)
    {
        index = Array.FindIndex(m_personal, static player => !player.exist && !player.net.enable);
        return index < 0 ? null : m_personal[index];
    }

    /// <summary>Moves a player to another slot, replacing the player there.</summary>
    public static bool CopyPersonal(uint origin, uint target)
    {
        if (!IsValidSlot(origin) || !IsValidSlot(target))
            return false;
        if (origin == target)
            return true;

        LeaveSeatUser(m_personal[target].seat);
        m_personal[target].Reset();
        CopyToSlot(m_personal[origin], (int)target);
        m_personal[origin].Reset();

        return true;
    }

    /// <summary>Copies a player's data from <paramref name="tar"/> to <paramref name="pd"/>.</summary>
    public static void CopyPersonal(PersonalData pd, PersonalData tar)
    {
        SetPersonal(pd, tar.net.user, tar.name, tar.level, tar.hp, tar.hp_max, tar.seat, net_enable: false, tar.net.rand_seed);
        pd.SetNetwork(tar.net.guid, tar.net.user);
    }

    /// <summary>Swaps the slots of two players.</summary>
    public static bool ChangePersonal(uint origin, uint target)
    {
        if (!IsValidSlot(origin) || !IsValidSlot(target))
            return false;

        var backup = new PersonalData();
        CopyPersonal(backup, m_personal[target]);
        CopyToSlot(m_personal[origin], (int)target);
        CopyToSlot(backup, (int)origin);
        return true;
    }

    /// <summary>Copies a player's data to a slot and updates the player's seat.</summary>
    static void CopyToSlot(PersonalData player, int slot)
    {
        var target = m_personal[slot];
        CopyPersonal(target, player);
        target.net.user = slot;
        if (player.seat >= 0)
            m_room.seat_user[player.seat] = slot;
    }
}
