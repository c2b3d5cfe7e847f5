namespace Velmira;

/// <summary>
/// Players who share a room: eight places for them, and a table with eight seats. The player's own profile outlives the
/// room. Everything is held in memory.
/// </summary>
public static partial class kx_NetworkUserData
{
    public const int SEAT_LIMIT = 8, PLAYER_LIMIT = 8, USER_LIMIT = 8;

    /// <summary>The method that an event object may have to hear of actions.</summary>
    public const string EVENT_FUNC_ACTION = "UpdateEventAction";

    public static MainData m_main = new();
    public static RoomInfo m_room = new();

    /// <summary>The player's own entry; its user number tells the place.</summary>
    public static PersonalData m_mine = new();

    /// <summary>Empty before <see cref="Init"/>.</summary>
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

    /// <summary>An object that a game of rooms may bring for its players' data; null without one.</summary>
    public static SceneObject? LoadNetworkUserData() => Resources.Load<SceneObject>("NetworkUserDataObj");

    public static void ResetRoom() => m_room.Reset();

    public static void ResetPersonal()
    {
        foreach (var player in m_personal)
            player.Reset();
    }

    /// <summary>Leaves the room; the profile keeps the hit points.</summary>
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

    /// <summary>The first connected player speaks for the room; 0 without one.</summary>
    public static int GetRepresentUser() =>
        Math.Max(Array.FindIndex(m_personal, static player => player.exist && player.net.enable && !player.net.disconnect), 0);

    public static bool IsRepresentUser() => IsNetworkEnable() && m_mine.net.user == GetRepresentUser();

    /// <summary>Draws the next seed from the player's own one, so that all machines draw the same.</summary>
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
            if (component.Self == m_event_obj)
                component.GetType().GetMethod(EVENT_FUNC_ACTION, [])?.Invoke(component, null);
        }
    }

    internal static bool IsValidSlot(long number) => number >= 0 && number < m_personal.Length;
}
