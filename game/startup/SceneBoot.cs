using System.Collections;

namespace Velmira;

/// <summary>The first scene, which shows an error if the game can't start.</summary>
public class SceneBoot : Component
{
    /// <summary>Message that explains why the game can't start, or null if it can.</summary>
    public static string? StartupError;

    /// <summary>Whether <see cref="kx_uo.GetSound"/> only finds existing sound players and never creates one.</summary>
    public bool DisableSoundInstance = true;

    public SceneObject UnpermitRoot;
    public Label Message;
    public AudioClip SE_OK;

    kx_SceneManager m_scene_mana;
    bool m_scene_next;

    /// <summary>The scene that a developer has requested on the command line, or null.</summary>
    static string? RequestedScene => WindowHost.RequestedScene == "Boot" ? null : WindowHost.RequestedScene;

    /// <summary>False if a developer has requested a scene, because that scene may never fade in.</summary>
    static bool FadesOut => RequestedScene == null;

    protected override void OnCreate()
    {
        // Any name without a template keeps GetSound() from creating a sound player.
        const string NoTemplate = " ";
        if (DisableSoundInstance)
            kx_uo.PRE_SOUND = kx_uo.PRE_SOUND_MANA = NoTemplate;

        m_scene_mana = SceneObject.Find<kx_SceneManager>();
        if (RequestedScene != null)
            m_scene_mana.StageList = [RequestedScene];
    }

    protected override void OnStart()
    {
        if (StartupError != null)
        {
            Message.Text = StartupError;
            UnpermitRoot.SetActive(true);
            return;
        }

        CharacterData.CreateInstance();
        if (!vosk.Web.CheckSelfPermission("android.permission.WRITE_EXTERNAL_STORAGE"))
        {
            UnpermitRoot.SetActive(true);
            return;
        }

        if (FadesOut)
            kx_uo.GetFade().Fade(frame: 1);
        m_scene_next = true;
    }

    protected override void OnFrame()
    {
        if (!m_scene_next)
            return;
        m_scene_next = false;
        m_scene_mana.LoadScene(0, fade_out: FadesOut);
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
