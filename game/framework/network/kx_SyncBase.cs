using static Velmira.kx_NetworkUserData;

namespace Velmira;

/// <summary>Keeps the players and seats of a room the same on all machines.</summary>
public partial class kx_SyncBase : Component
{
    /// <summary>Seconds from one look at the connections to the next.</summary>
    const double ConnectionCheckInterval = 1;

    /// <summary>This side has ended the connection.</summary>
    public static bool m_disconnect;

    static double m_connection_time;

    /// <summary>The seat to take again after everybody had to stand up; −1 for none.</summary>
    static int m_retake_seat = -1;

    static Label m_debug_text;

    protected override void OnCreate() => Self.Keep();

    protected override void OnFrame()
    {
        if (m_mig_try)
        {
            WaitMigration();
            return;
        }
        if (kx_NetworkLevelLoad.m_level_load && PeerNetwork.Type == PeerType.Server && Clock.Real - m_connection_time >= ConnectionCheckInterval)
        {
            m_connection_time = Clock.Real;
            CheckConnections();
        }
        DebugText($"Room ph : {m_room.phase}");
        if (m_retake_seat >= 0)
        {
            CallSendTakeSeat(m_retake_seat, true);
            m_retake_seat = -1;
        }
    }

    public static void Reset()
    {
        kx_NetworkLevelLoad.ResetConnect();
        kx_ConnectGuiMasterServer.ResetConnect();
        m_connection_time = 0;
        m_retake_seat = -1;
        m_disconnect = m_mig_try = false;
    }

    /// <summary>Leaves the room; the entrance follows.</summary>
    public static void Disconnect()
    {
        m_disconnect = true;
        kx_ConnectGuiMasterServer.DisconnectServer();
    }

    public static void DestroySyncAll()
    {
        for (var sync = SceneObject.Find<kx_SyncBase>(); sync != null; sync = SceneObject.Find<kx_SyncBase>())
            sync.Self.End();
    }

    /// <summary>Gives a machine the first free place, and tells it who is there already; false when all are taken.</summary>
    public static bool EntryPersonal(string guid)
    {
        if (GetPersonalEmpty(out int index) == null)
            return false;
        if (guid != PeerNetwork.Guid)
        {
            SendRoomState(guid);
            SendLastActions(guid);
        }
        RemoteCalls.ToAll(nameof(SendPersonalGuid), guid, index);
        return true;
    }

    /// <summary>Enters this machine, or the first other one without a place; false when there is none.</summary>
    public static bool EntryNext()
    {
        string? next = GetPersonal(PeerNetwork.Guid) == null ? PeerNetwork.Guid : FindNewGuest();
        return next != null && EntryPersonal(next);
    }

    public static void ReserveSeat(int seat, int param)
    {
        if (!m_main.approved)
            m_main.name = "User " + m_mine.net.user;
        SetMainToPersonal(param);
        CallSendTakeSeat(seat, false);
    }

    public static void CallSendPersonalMine() =>
        RemoteCalls.ToAll(nameof(SendPersonalData), m_mine.net.user, m_mine.name, m_mine.net.rand_seed, m_mine.level);

    public static void CallSendTakeSeat(int seat_reserve, bool force_set)
    {
        m_room.seat_reserve = seat_reserve;
        RemoteCalls.ToAll(
            nameof(SendTakeSeat), m_mine.net.user, m_mine.name, m_mine.level, m_mine.hp, m_mine.hp_max, seat_reserve, m_mine.net.rand_seed, force_set);
    }

    public static void CallSendStandUp(int seat) => RemoteCalls.ToAll(nameof(SendStandUp), seat);

    public static void CallSendResetSeat(int phase) => RemoteCalls.ToAll(nameof(SendResetSeat), phase);

    /// <summary>In scenes that have a place for it.</summary>
    static void DebugText(string msg)
    {
        if (m_debug_text == null && SceneObject.Find("DebugText") is { } label)
            m_debug_text = label.Get<Label>();
        if (m_debug_text != null)
            m_debug_text.Text = msg;
    }

    static string? FindNewGuest() => PeerNetwork.Guests.Find(static guid => GetPersonal(guid) == null);

    /// <summary>Frees the place of who has left, one at a time; then lets in who came late, to where the others are.</summary>
    static void CheckConnections()
    {
        int missing = Array.FindIndex(m_personal, 1, static player => player.net.enable && !PeerNetwork.Guests.Contains(player.net.guid));
        if (missing >= 0)
        {
            kx_u.PRINT($"CallSendPersonalDis  m_client_dis = {missing}");
            RemoteCalls.ToAll(nameof(SendPersonalDis), missing);
        }
        else if (FindNewGuest() is { } newGuest && EntryPersonal(newGuest))
            kx_NetworkLevelLoad.CallLoadLevel(Scenes.Active, newGuest);
    }

    /// <summary>What a newcomer has missed, or anybody when the host has gone.</summary>
    static void SendRoomState(string guest)
    {
        for (int slot = 0; slot < m_personal.Length; slot++)
        {
            var player = m_personal[slot];
            // All machines know by themselves where a machine plays.
            if (player.exist && !player.net.enable)
                continue;
            RemoteCalls.To(guest, nameof(SendPersonalDis), slot);
            if (!player.net.enable)
                continue;
            RemoteCalls.To(guest, nameof(SendPersonalGuid), player.net.guid, slot);
            if (player.seat >= 0)
            {
                RemoteCalls.To(guest, nameof(SendTakeSeat),
                    slot, player.name, player.level, player.hp, player.hp_max, player.seat, player.net.rand_seed, false);
            }
            else if (player.exist)
            {
                RemoteCalls.To(guest, nameof(SendPersonalData), slot, player.name, player.net.rand_seed, player.level);
            }
        }
        RemoteCalls.To(guest, nameof(kx_SyncGame.SendGamePhase), m_room.phase, m_room.param, m_room.rand_seed);
        RemoteCalls.To(guest, nameof(EndMigration));
    }

    /// <summary>What each player said and did last.</summary>
    static void SendLastActions(string guest)
    {
        for (int slot = 0; slot < m_personal.Length; slot++)
        {
            if (m_personal[slot].LastMessage is { Length: > 0 } message)
                RemoteCalls.To(guest, nameof(kx_SyncGame.SendMessage), slot, message);
            if (m_personal[slot].Done is { Action: not 0 } action)
                RemoteCalls.To(guest, nameof(kx_SyncGame.SendGameAction), slot, action.Action, action.Param, action.Pos);
        }
    }

    [RemoteCall(Caller.Host)]
    static void SendPersonalGuid(string guid, int index)
    {
        if (!IsValidSlot(index))
            return;
        m_personal[index].SetNetwork(guid, index);
        if (guid == PeerNetwork.Guid)
        {
            m_mine.SetNetwork(guid, index);
            m_mine.net.rand_seed = m_personal[index].net.rand_seed;
        }
    }

    /// <summary>Who has left keeps no seat.</summary>
    [RemoteCall(Caller.Host)]
    static void SendPersonalDis(int index)
    {
        if (IsValidSlot(index))
            FreeSlot(index);
    }

    [RemoteCall(Caller.Player)]
    static void SendPersonalData(int user, string name, int seed, int level)
    {
        if (IsValidSlot(user))
            SetPersonal((uint)user, name, level, 0, 0, -1, true, seed);
    }

    [RemoteCall(Caller.Player)]
    static void SendTakeSeat(int user, string name, int level, int hp, int hp_max, int seat, int seed, bool force_set)
    {
        if (!IsValidSlot(user) || !IsValidSeat(seat) || (m_room.seat_user[seat] >= 0 && m_room.seat_user[seat] != user))
            return;
        // The seat that this player asked for may just have gone to another, and quick fingers ask for two.
        if (m_mine.net.enable && user == m_mine.net.user)
            m_room.seat_reserve = seat;
        else if (seat == m_room.seat_reserve)
            m_room.seat_reserve = -1;
        LeaveSeatUser(m_personal[user].seat);
        m_personal[user].exist = false;
        SetSeatUser(user, name, level, hp, hp_max, seat, true, seed, force_set);
    }

    [RemoteCall(Caller.Seated)]
    static void SendStandUp(int seat) => LeaveSeatUser(seat);

    [RemoteCall(Caller.Host)]
    static void SendResetSeat(int phase)
    {
        m_retake_seat = ResetSeat(true);
        m_room.phase = phase;
    }

    static void FreeSlot(int slot)
    {
        LeaveSeatUser(m_personal[slot].seat);
        m_personal[slot].Reset();
    }
}
