namespace Velmira;

/// <summary>
/// Main component of the entrance scene. Creates the connection object if there is none, and shows the connection
/// status.
/// </summary>
public class kx_NetworkMakeMasterServer : Component
{
    public SceneObject Template;

    Label m_debug_text;

    protected override void OnCreate()
    {
        if (SceneObject.Find<kx_ConnectGuiMasterServer>() == null)
            Template.Clone().Name = kx_NetworkLevelLoad.OBJECT_NAME;
        m_debug_text = Self.GetInChildren<Label>();
    }

    protected override void OnStart() => kx_uo.FadeIn();

    protected override void OnFixedStep()
    {
        if (m_debug_text == null)
            return;
        m_debug_text.Text = $"Connect:{kx_ConnectGuiMasterServer.m_auto_connect} Retry:{kx_ConnectGuiMasterServer.m_auto_retry}"
            + $" Host:{kx_ConnectGuiMasterServer.m_auto_host_guid}\nPeer:{PeerNetwork.Type} LevelSelect:{kx_NetworkLevelLoad.m_level_select}";
    }

    /// <summary>Destroys the connection object, which also closes all connections.</summary>
    public static void DestroyMasterServer()
    {
        var connection = SceneObject.Find<kx_ConnectGuiMasterServer>();
        if (connection != null)
            connection.Self.End();
    }
}
