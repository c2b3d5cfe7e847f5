using static Velmira.kx_NetworkUserData;

namespace Velmira;

/// <summary>Syncs the players and seats of a room across all machines.</summary>
public partial class kx_SyncBase : Component
{
    /// <summary>In seconds.</summary>
    const double ConnectionCheckInterval = 1;

    /// <summary>Whether this machine ended the connection itself.</summary>
    public static bool m_disconnect;

    static double m_connection_time;

    /// <summary>The seat that the local player retakes after all seats were cleared. −1 if there is none.</summary>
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

        bool isHosting = PeerNetwork.Type == PeerType.Server && kx_NetworkLevelLoad.m_level_load;
        if (isHosting && Clock.Real - m_connection_time >= ConnectionCheckInterval)
        {
            m_connection_time = Clock.Real;
            UpdateGuests();
        }

        DebugText($"Room ph : {m_room.phase}");

        if (m_retake_seat >= 0)
        {
            CallSendTakeSeat(m_retake_seat, force_set: true);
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

    /// <summary>Leaves the room and returns to the entrance scene.</summary>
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

    /// <summary>
    /// Gives a player the first free slot and sends them the room state. Returns false if the room is full.
    /// </summary>
    public static bool EntryPersonal(string guid)
    {
        if (GetPersonalEmpty(out int index) == null)
            return false;

        if (guid != PeerNetwork.Guid)
        {
            SendRoomState(guid);
            SendLastActions(guid);
        }

        RemoteCalls.CallAll(nameof(SendPersonalGuid), guid, index);
        return true;
    }

    /// <summary>
    /// Gives a slot to the local player. If the local player already has one, gives a slot to the first guest without
    /// one instead. Returns false if nobody received a slot.
    /// </summary>
    public static bool TryAssignNextSlot()
    {
        string? next = GetPersonal(PeerNetwork.Guid) == null ? PeerNetwork.Guid : FindNewGuest();
        return next != null && EntryPersonal(next);
    }

    public static void ReserveSeat(int seat, int param)
    {
        if (!m_main.approved)
            m_main.name = "User " + m_mine.net.user;
        SetMainToPersonal(param);
        CallSendTakeSeat(seat, force_set: false);
    }

    public static void CallSendPersonalMine() =>
        RemoteCalls.CallAll(nameof(SendPersonalData), m_mine.net.user, m_mine.name, m_mine.net.rand_seed, m_mine.level);

    public static void CallSendTakeSeat(int seat_reserve, bool force_set)
    {
        m_room.seat_reserve = seat_reserve;
        RemoteCalls.CallAll(
            nameof(SendTakeSeat), m_mine.net.user, m_mine.name, m_mine.level, m_mine.hp, m_mine.hp_max, seat_reserve, m_mine.net.rand_seed, force_set);
    }

    public static void CallSendStandUp(int seat) => RemoteCalls.CallAll(nameof(SendStandUp), seat);

    public static void CallSendResetSeat(int phase) => RemoteCalls.CallAll(nameof(SendResetSeat), phase);

    /// <summary>Displays the message if the scene has a label called "DebugText".</summary>
    static void DebugText(string msg)
    {
        if (m_debug_text == null && SceneObject.Find("DebugText") is { } label)
            m_debug_text = label.Get<Label>();
        if (m_debug_text != null)
            m_debug_text.Text = msg;
    }

    static string? FindNewGuest() => PeerNetwork.Guests.Find(static guid => GetPersonal(guid) == null);

    /// <summary>
    /// Frees the slot of one player who has left. If nobody has left, gives a slot to a player who joined late and
    /// loads the current scene on their machine.
    /// </summary>
    static void UpdateGuests()
    {
        int disconnectedSlot = Array.FindIndex(
            m_personal, FirstGuestSlot, static player => player.net.enable && !PeerNetwork.Guests.Contains(player.net.guid));
        if (disconnectedSlot >= 0)
        {
            kx_u.PRINT($"CallSendPersonalDis  m_client_dis = {disconnectedSlot}");
            RemoteCalls.CallAll(nameof(SendPersonalDis), disconnectedSlot);
            return;
        }

        string? newGuest = FindNewGuest();
        if (newGuest != null && EntryPersonal(newGuest))
            kx_NetworkLevelLoad.CallLoadLevel(Scenes.Active, newGuest);
    }

    /// <summary>
    /// Sends the state of the room to a guest who has just joined, or to any guest after a host migration.
    /// </summary>
    static void SendRoomState(string guest)
    {
        for (int slot = 0; slot < m_personal.Length; slot++)
        {
            var player = m_personal[slot];
            // Each machine adds the AI players on its own.
            bool isAi = player.exist && !player.net.enable;
            if (isAi)
                continue;

            // After a host migration, the guest may still have outdated data for this slot.
            ClearSlotOnGuest(guest, slot);
            if (player.net.enable)
                SendPlayer(guest, player, slot);
        }

        RemoteCalls.CallGuest(guest, nameof(kx_SyncGame.SendGamePhase), m_room.phase, m_room.param, m_room.rand_seed);
        RemoteCalls.CallGuest(guest, nameof(EndMigration));
    }

    static void ClearSlotOnGuest(string guest, int slot) => RemoteCalls.CallGuest(guest, nameof(SendPersonalDis), slot);

    static void SendPlayer(string guest, PersonalData player, int slot)
    {
        RemoteCalls.CallGuest(guest, nameof(SendPersonalGuid), player.net.guid, slot);

        bool isSeated = player.seat >= 0;
        if (isSeated)
        {
            const bool ForceSet = false;
            RemoteCalls.CallGuest(guest, nameof(SendTakeSeat),
                slot, player.name, player.level, player.hp, player.hp_max, player.seat, player.net.rand_seed, ForceSet);
        }
        else if (player.exist)
        {
            RemoteCalls.CallGuest(guest, nameof(SendPersonalData), slot, player.name, player.net.rand_seed, player.level);
        }
    }

    /// <summary>Sends the most recent message and action of each player.</summary>
    static void SendLastActions(string guest)
    {
        for (int slot = 0; slot < m_personal.Length; slot++)
        {
            var player = m_personal[slot];
            if (player.LastMessage != "")
                RemoteCalls.CallGuest(guest, nameof(kx_SyncGame.SendMessage), slot, player.LastMessage);

            var (action, param, pos) = player.LastAction;
            if (action != 0)
                RemoteCalls.CallGuest(guest, nameof(kx_SyncGame.SendGameAction), slot, action, param, pos);
        }
    }

    /// <summary>Assigns a slot to the player with this guid.</summary>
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

    /// <summary>Frees the slot and the seat of a player who has left.</summary>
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
            SetPersonal((uint)user, name, level, hp: 0, hp_max: 0, seat: -1, net_enable: true, seed);
    }

    /// <summary>Gives a seat at the table to a player, unless another player is sitting there.</summary>
    /// <param name="user">The player's slot, which is the player's index in the list of players.</param>
    [RemoteCall(Caller.Player)]
    static void SendTakeSeat(int user, string name, int level, int hp, int hp_max, int seat, int seed, bool force_set)
    {
        if (!IsValidSlot(user) || !IsValidSeat(seat))
            return;

        int seatedUser = m_room.seat_user[seat];
        bool isTakenByOther = seatedUser >= 0 && seatedUser != user;
        if (isTakenByOther)
            return;

        bool isLocalPlayer = m_mine.net.enable && user == m_mine.net.user;
        if (isLocalPlayer)
        {
            // SetSeatUser only recognizes the local player's seat if it is in seat_reserve. The local player may have
            // requested another seat in the meantime.
            m_room.seat_reserve = seat;
        }
        else if (seat == m_room.seat_reserve)
        {
            // Another player was faster, so the local player's request has failed.
            m_room.seat_reserve = -1;
        }

        LeaveSeatUser(m_personal[user].seat);
        // SetSeatUser may refuse to overwrite a player's data, so mark the slot as free.
        m_personal[user].exist = false;
        SetSeatUser(user, name, level, hp, hp_max, seat, net_enable: true, seed, force_set);
    }

    [RemoteCall(Caller.Seated)]
    static void SendStandUp(int seat) => LeaveSeatUser(seat);

    [RemoteCall(Caller.Host)]
    static void SendResetSeat(int phase)
    {
        m_retake_seat = ResetSeat(check_dis: true);
        m_room.phase = phase;
    }

    static void FreeSlot(int slot)
    {
        LeaveSeatUser(m_personal[slot].seat);
        m_personal[slot].Reset();
    }
}
