using net;

namespace Velmira;

/// <summary>
/// A screen that uses up cards for the sake of another one. Once the server has answered, the screen goes dark, and the
/// result takes its place. The result lies in a scene of its own that is loaded beside the screen.
/// </summary>
public abstract class CardResultScreen<T>(string resultScene) : Component where T : CardResultAnime
{
    /// <summary>The only root object of a result scene that is shown.</summary>
    const string MainRootName = "_main";

    protected CharacterList m_chara_list;

    /// <summary>Null while it loads.</summary>
    protected T? m_result;

    bool m_fade;
    bool m_web_request;

    /// <summary>Nothing may be touched: a request, a fade or the result is under way, or the player leaves.</summary>
    protected bool IsBusy => m_web_request || m_fade || m_result == null || m_result.IsShown || NullScene.IsMoving;

    protected override void OnCreate() => m_chara_list = SceneObject.Find<CharacterList>();

    protected override void OnStart()
    {
        NullScene.SetSceneEndCallback(() => m_chara_list.Reset(false));
        SceneObject.Find<kx_SceneManager>().LoadSceneAdditive(resultScene);
        Bars.Open();
    }

    protected override void OnFrame()
    {
        if (m_result == null)
        {
            m_result = FindResult();
            if (m_result != null)
                kx_uo.FadeIn();
        }
        if (m_fade && !m_web_request && !kx_uo.IsFade())
            ToggleResult();
    }

    /// <summary>Sends the cards. Without login the game does what the server would.</summary>
    protected void Request()
    {
        m_web_request = Logined.Instance.IsLogined;
        if (m_web_request)
            Send();
        else
            StartFade();
    }

    protected abstract void Send();

    /// <summary>False when the request failed, which is then sent again.</summary>
    protected bool HandleResponse(int error, List<MissionInfo> missions)
    {
        if (error != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(Request);
            return false;
        }
        UserPrefs.Instance.WebModifyMissionInfo(missions);
        m_web_request = false;
        StartFade();
        return true;
    }

    protected void StartFade()
    {
        // A tab would cut off the result.
        Bars.SetButtonEnable(false);
        kx_uo.Fade();
        m_fade = true;
    }

    /// <summary>Merges the answer and plays the result. The screen is dark.</summary>
    protected abstract void StartResult();

    /// <summary>Shows the screen as the player found it, with the cards that are left.</summary>
    protected abstract void OnResultClosed();

    T? FindResult()
    {
        if (SceneObject.Find<kx_SceneManager>().IsLoadingAdditive() || Scenes.Get(resultScene) is not { Done: true } loaded)
            return null;
        foreach (var root in loaded.Roots)
            root.SetActive(root.Name == MainRootName);
        return loaded.Roots.First(static root => root.Name == MainRootName).Get<T>();
    }

    void ToggleResult()
    {
        if (m_result!.IsShown)
        {
            m_result.UnloadTexture();
            m_result.Root.Self.SetActive(false);
            OnResultClosed();
            Bars.Open();
        }
        else
        {
            StartResult();
            Bars.Close();
            CommonDialog.Instance.Close();
        }
        kx_uo.FadeIn();
        m_fade = false;
    }
}
