using System.Numerics;

namespace Velmira;

public static partial class kx_NetworkUserData
{
    /// <summary>The connection of a place.</summary>
    public class NetworkData
    {
        /// <summary>Names the other machine.</summary>
        public string guid = "";
        public string msg = "";

        /// <summary>Number of the place.</summary>
        public int user;
        public int rand_seed;
        public bool enable;

        /// <summary>The player left while seated.</summary>
        public bool disconnect;

        /// <summary>The message was not taken yet.</summary>
        public bool recv_msg;

        public void Reset()
        {
            guid = msg = "";
            user = rand_seed = 0;
            enable = disconnect = recv_msg = false;
        }
    }

    /// <summary>A place for a player.</summary>
    public class PersonalData
    {
        public readonly NetworkData net = new();
        public string name = "name", uniqueid = "54321";

        /// <summary>−1 while standing.</summary>
        public int seat = -1;
        public int level = 1, hp = 100, hp_max = 100;

        /// <summary>The last action, 0 for none, and what belongs to it.</summary>
        public int action, param;
        public Vector3 pos;

        /// <summary>A player is here, or the machine plays.</summary>
        public bool exist;
        public bool keep;

        /// <summary>The last message and action, also once they were taken: who joins late hears them too.</summary>
        internal string LastMessage = "";
        internal (int Action, int Param, Vector3 Pos) Done;

        public void Reset()
        {
            net.Reset();
            (name, uniqueid, seat, level, hp, hp_max) = ("name", "54321", -1, 1, 100, 100);
            action = param = 0;
            pos = Vector3.Zero;
            exist = keep = false;
            (LastMessage, Done) = ("", default);
        }

        public void SetNetwork(string guid, int user)
        {
            (net.guid, net.user, net.enable) = (guid, user, true);
            net.rand_seed = kx_u.Rand();
        }

        /// <summary>A seated player keeps the seat.</summary>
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
            Done = (action, param, pos) = (act, par, po);
            NotifyEventObject();
        }

        public int TakeAction()
        {
            int result = action;
            action = 0;
            return result;
        }

        public void SetMessage(string msg) => (net.msg, net.recv_msg, LastMessage) = (msg, true, msg);

        /// <summary>Null when there is no new one.</summary>
        public string? TakeMessage()
        {
            bool isNew = net.recv_msg;
            net.recv_msg = false;
            return isNew ? net.msg : null;
        }
    }

    /// <summary>Fills a place; false when it is taken.</summary>
    /// <param name="seat">−1 for a player who stands.</param>
    public static bool SetPersonal(
        uint num, string name, int level, int hp, int hp_max, int seat, bool net_enable, int rand, bool force_set = false)
    {
        if (!IsValidSlot(num) || (seat != -1 && !IsValidSeat(seat)) || (m_personal[num].exist && !force_set))
            return false;
        SetPersonal(m_personal[num], (int)num, name, level, hp, hp_max, seat, net_enable, rand);
        return true;
    }

    public static void SetPersonal(
        PersonalData data, int num, string name, int level, int hp, int hp_max, int seat, bool net_enable, int rand)
    {
        (data.name, data.level, data.hp, data.hp_max, data.seat) = (name, level, hp, hp_max, seat);
        (data.net.user, data.net.enable, data.net.rand_seed) = (num, net_enable, rand);
        data.exist = true;
    }

    public static PersonalData? GetPersonal(string guid) =>
        Array.Find(m_personal, player => player.net.enable && player.net.guid == guid);

    public static PersonalData? GetPersonalEmpty(out int index)
    {
        index = Array.FindIndex(m_personal, static player => !player.exist && !player.net.enable);
        return index < 0 ? null : m_personal[index];
    }

    /// <summary>Moves a player to another place, which is emptied first.</summary>
    public static bool CopyPersonal(uint origin, uint target)
    {
        if (!IsValidSlot(origin) || !IsValidSlot(target))
            return false;
        if (origin == target)
            return true;
        LeaveSeatUser(m_personal[target].seat);
        m_personal[target].Reset();
        Move(m_personal[origin], (int)target);
        m_personal[origin].Reset();
        return true;
    }

    public static void CopyPersonal(PersonalData pd, PersonalData tar)
    {
        SetPersonal(pd, tar.net.user, tar.name, tar.level, tar.hp, tar.hp_max, tar.seat, false, tar.net.rand_seed);
        pd.SetNetwork(tar.net.guid, tar.net.user);
    }

    /// <summary>Lets two players change places.</summary>
    public static bool ChangePersonal(uint origin, uint target)
    {
        if (!IsValidSlot(origin) || !IsValidSlot(target))
            return false;
        var other = new PersonalData();
        CopyPersonal(other, m_personal[target]);
        Move(m_personal[origin], (int)target);
        Move(other, (int)origin);
        return true;
    }

    static void Move(PersonalData player, int slot)
    {
        var target = m_personal[slot];
        CopyPersonal(target, player);
        target.net.user = slot;
        if (player.seat >= 0)
            m_room.seat_user[player.seat] = slot;
    }
}
