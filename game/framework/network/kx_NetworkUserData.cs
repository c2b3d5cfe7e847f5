namespace Velmira;

/// <summary>
/// Data about the players in a room. There are eight player slots and a table with eight seats. The local player's
/// profile is kept when they leave the room. Nothing is saved to disk.
/// </summary>
public static partial class kx_NetworkUserData
{
    public const int SEAT_LIMIT = 8, PLAYER_LIMIT = 8, USER_LIMIT = 8;

    /// <summary>Name of an optional method of the event object. It is called after each action.</summary>
    public const string EVENT_FUNC_ACTION = "UpdateEventAction";

    public static MainData m_main = new();
    public static RoomInfo m_room = new();

    /// <summary>The local player's data. <c>net.user</c> is the index of their slot.</summary>
    public static PersonalData m_mine = new();

    /// <summary>Empty until <see cref="Init"/> is called.</summary>
    public static PersonalData[] m_personal = [];

    static SceneObject m_event_obj;

    public static void Init()
    {
        if (m_personal.Length == 0)
            m_personal = [.. Enumerable.Range(0, USER_LIMIT).Select(static _ => new PersonalData())];
        Reset();
    }

    public static void Reset()
    {
        m_main.Reset();
        m_mine.Reset();
        ResetRoom();
        ResetPersonal();
    }

    /// <summary>Loads an optional object for the players' data. Returns null if there is none.</summary>
    public static SceneObject? LoadNetworkUserData() => Resources.Load<SceneObject>("NetworkUserDataObj");

    public static void ResetRoom() => m_room.Reset();

    public static void ResetPersonal()
    {
        foreach (var player in m_personal)
            player.Reset();
    }

    /// <summary>Resets the room after the local player has left it. The profile keeps the current hit points.</summary>
    public static void ResetRoomLeave()
    {
        SetPersonalToMain();
        ResetRoom();
        ResetPersonal();
    }

    public static void ResetPersonalAction()
    {
        foreach (var player in m_personal)
            player.action = player.param = 0;
    }

    public static void SetEventObject(SceneObject obj) => m_event_obj = obj;

    public static int GetPersonalEntryAmo() => m_personal.Count(static player => player.exist);

    public static int GetConnectedAmo() => m_personal.Count(static player => player.net.enable);

    public static bool IsNetworkEnable() => m_mine.net.enable;

    /// <summary>Returns the slot of the first connected player, who represents the room. 0 if there is none.</summary>
    public static int GetRepresentUser() =>
        Math.Max(Array.FindIndex(m_personal, static player => player.exist && player.net.enable && !player.net.disconnect), 0);

    public static bool IsRepresentUser() => IsNetworkEnable() && m_mine.net.user == GetRepresentUser();

    /// <summary>
    /// Derives the local player's next random seed from the current one. When offline, also uses it as the room's seed.
    /// </summary>
    public static void UpdateRandSeed()
    {
        kx_u.InitRand(m_mine.net.rand_seed);
        m_mine.net.rand_seed = kx_u.Rand();
        if (!IsNetworkEnable())
            m_room.rand_seed = m_mine.net.rand_seed;
    }

    public static void InitRandUser() => kx_u.InitRand(m_room.rand_seed);

    static void NotifyEventObject()
    {
        if (m_event_obj == null)
            return;

        foreach (var component in m_event_obj.GetAll<Component>())
        {
            bool isOnDescendant = component.Self != m_event_obj;
            if (isOnDescendant)
                continue;

            component.GetType().GetMethod(EVENT_FUNC_ACTION, [])?.Invoke(component, null);
        }
    }

    internal static bool IsValidSlot(long number) => number >= 0 && number < m_personal.Length;
}
