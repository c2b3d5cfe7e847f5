using System.Collections;

namespace Velmira;

/// <summary>
/// Loads the same scene on all machines in a room. Returns to the entrance scene when the connection ends.
/// </summary>
public class kx_NetworkLevelLoad : Component
{
    public const string ENTRANCE_LEVEL = "NetworkEntrance", CONNECTED_LEVEL = "NetworkHall", DISCONNECTED_LEVEL = ENTRANCE_LEVEL;
    public const string OBJECT_NAME = "LevelLoadObj", SYNC_NAME_SELF = "SyncMine";

    /// <summary>In seconds.</summary>
    const float FadeTime = 0.5f;

    /// <summary>Whether a scene has been selected for the room.</summary>
    public static bool m_level_select;

    /// <summary>Whether the selected scene is loaded or loading.</summary>
    public static bool m_level_load;

    /// <summary>Number of scene changes in the room so far.</summary>
    static int m_last_level_prefix;

    public SceneObject m_sync_obj;

    kx_SyncBase m_sync;
    string m_level_next = "";

    protected override void OnCreate()
    {
        Self.Keep();
        if (kx_NetworkUserData.m_personal.Length == 0)
            kx_NetworkUserData.Init();
    }

    protected override void OnStart() => kx_NetworkUserData.ResetRoom();

    protected override void OnFrame()
    {
        bool wasDisconnected = PeerNetwork.ConsumeHostLostFlag() || kx_SyncBase.m_disconnect;
        if (wasDisconnected)
        {
            bool hasMigrationStarted = kx_SyncBase.ReadyMigration();
            if (!hasMigrationStarted)
            {
                ReturnToEntrance();
                return;
            }
        }

        if (kx_SyncBase.IsMigration())
            return;

        bool isConnected = PeerNetwork.Type is PeerType.Client or PeerType.Server;
        if (!isConnected)
        {
            if (kx_ConnectGuiMasterServer.m_auto_mode)
                kx_ConnectGuiMasterServer.RequestRetryAutoConnect();
            return;
        }

        if (m_sync == null)
            CreateSyncObject();
        if (PeerNetwork.Type == PeerType.Server)
            LoadLevelWhenReady();
    }

    public void SelectLoadLevel(string level)
    {
        m_level_next = level;
        m_level_select = true;
    }

    /// <summary>Loads a scene on all machines.</summary>
    /// <param name="add">1 for a new scene, or 0 if the room continues with a new host.</param>
    public static void CallLoadLevel(string level, int add) => RemoteCalls.CallAll(nameof(LoadLevel), level, m_last_level_prefix + add);

    /// <summary>Loads a scene on the machine of a guest who joined late.</summary>
    public static void CallLoadLevel(string level, string guest) => RemoteCalls.CallGuest(guest, nameof(LoadLevel), level, m_last_level_prefix);

    public void CreateSyncObject()
    {
        var syncObject = m_sync_obj.Clone();
        syncObject.Name = SYNC_NAME_SELF;
        m_sync = syncObject.Get<kx_SyncBase>();
    }

    public kx_SyncBase GetSync() => m_sync;

    public static void ResetConnect() => m_level_select = m_level_load = false;

    /// <summary>Prevents this machine from starting the room again if it becomes the host.</summary>
    internal static void SetRoomStarted() => m_level_select = m_level_load = true;

    /// <summary>Loads the selected scene on all machines as soon as every player has a slot.</summary>
    void LoadLevelWhenReady()
    {
        if (!m_level_select)
        {
            bool isStarted = kx_ConnectGuiMasterServer.m_auto_mode || DeveloperGui.Button(new Rect(370, 150, 200, 30), "Go to Stage");
            if (!isStarted)
                return;

            SelectLoadLevel(CONNECTED_LEVEL);
        }

        if (m_level_load)
            return;

        // Give a slot to one player per frame. When everyone has one, load the scene.
        bool hasGivenSlot = kx_SyncBase.TryAssignNextSlot();
        if (!hasGivenSlot)
            CallLoadLevel(m_level_next, add: 1);
    }

    [RemoteCall(Caller.Host)]
    static void LoadLevel(string level, int level_prefix)
    {
        var loader = SceneObject.Find<kx_NetworkLevelLoad>();
        // Don't let other machines open arbitrary scenes.
        if (loader != null && level is ENTRANCE_LEVEL or CONNECTED_LEVEL)
            loader.StartRoutine(loader.Load(level, level_prefix));
    }

    IEnumerator Load(string level, int level_prefix)
    {
        SetRoomStarted();
        m_last_level_prefix = level_prefix;
        if (Scenes.Active == level)
            yield break;

        PeerNetwork.IsPaused = true;
        kx_uo.Fade();
        yield return Wait.Seconds(FadeTime);
        Scenes.Load(level);
        yield return null;

        PeerNetwork.IsPaused = false;
        NotifyComponents(level);
    }

    /// <summary>Calls OnNetworkLoadedLevel on every component in the scene that defines it.</summary>
    static void NotifyComponents(string level)
    {
        var components = Scenes.Get(level)!.Roots.SelectMany(static root => root.GetAll<Component>());
        foreach (var component in components)
            component.GetType().GetMethod("OnNetworkLoadedLevel", [])?.Invoke(component, null);
    }

    /// <summary>Clears all data about the room and opens the entrance scene.</summary>
    static void ReturnToEntrance()
    {
        kx_SyncBase.Reset();
        kx_NetworkUserData.ResetRoomLeave();
        kx_NetworkUserData.m_mine.net.Reset();
        kx_NetworkUserData.m_mine.seat = -1;
        PeerNetwork.ChangeGuid();
        kx_SyncBase.DestroySyncAll();
        kx_NetworkMakeMasterServer.DestroyMasterServer();
        Scenes.Load(DISCONNECTED_LEVEL);
    }
}
