using System.Collections;

namespace Velmira;

/// <summary>The first scene, which shows an error if the game can't start.</summary>
public class SceneBoot : Component
{
    /// <summary>Why the game can't start, or null.</summary>
    public static string? StartError;

    /// <summary>Whether sound players are only created by scenes and not from the default templates.</summary>
    public bool DisableSoundInstance = true;

    public SceneObject UnpermitRoot;
    public Label Message;
    public AudioClip SE_OK;

    kx_SceneManager m_scene_mana;
    bool m_scene_next;

    /// <summary>Another scene to start with, given by a developer. Null if there is none.</summary>
    static string? RequestedScene => WindowHost.RequestedScene == "Boot" ? null : WindowHost.RequestedScene;

    protected override void OnCreate()
    {
        if (DisableSoundInstance)
            kx_uo.PRE_SOUND = kx_uo.PRE_SOUND_MANA = " ";
        m_scene_mana = SceneObject.Find<kx_SceneManager>();
        if (RequestedScene != null)
            m_scene_mana.StageList = [RequestedScene];
    }

    protected override void OnStart()
    {
        if (StartError != null)
        {
            Message.Text = StartError;
            UnpermitRoot.SetActive(true);
            return;
        }
        // Create the shared instance.
        _ = CharacterData.Instance;
        if (!vosk.Web.CheckSelfPermission("android.permission.WRITE_EXTERNAL_STORAGE"))
        {
            UnpermitRoot.SetActive(true);
            return;
        }
        if (RequestedScene == null)
            kx_uo.GetFade().Fade(1);
        m_scene_next = true;
    }

    protected override void OnFrame()
    {
        if (!m_scene_next)
            return;
        m_scene_next = false;
        // If a developer starts with another scene, it may not fade in by itself.
        m_scene_mana.LoadScene(0, fade_out: RequestedScene == null);
    }

    public void PushOK()
    {
        var source = Get<AudioSource>();
        source.Clip = SE_OK;
        source.Play();
        StartRoutine(AppClose());
    }

    static IEnumerator AppClose()
    {
        yield return Wait.Seconds(1);
        Device.Quit();
    }
}
