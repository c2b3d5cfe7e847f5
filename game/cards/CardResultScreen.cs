using net;

namespace Velmira;

/// <summary>
/// Base class for screens that consume cards to improve another card. The result is a separate scene, which the screen
/// loads at the start and shows after the server's response.
/// </summary>
public abstract class CardResultScreen<T>(string resultScene) : Component where T : CardResultAnimation
{
    /// <summary>Name of the root object that contains the result. The scene's other root objects are hidden.</summary>
    const string MainRootName = "_main";

    protected CharacterList m_chara_list;

    /// <summary>Null until the result scene is loaded.</summary>
    protected T? resultAnimation;

    /// <summary>Whether the screen is fading to black.</summary>
    bool m_fade;

    bool m_web_request;

    /// <summary>Whether to ignore taps, for example during a request or a fade, or while the result is shown.</summary>
    protected bool IsBusy => m_web_request || m_fade || resultAnimation == null || resultAnimation.IsShown || NullScene.IsMoving;

    protected override void OnCreate() => m_chara_list = SceneObject.Find<CharacterList>();

    protected override void OnStart()
    {
        NullScene.SetSceneEndCallback(() => m_chara_list.Reset(update_list: false));
        SceneObject.Find<kx_SceneManager>().LoadSceneAdditive(resultScene);
        Bars.Open();
    }

    protected override void OnFrame()
    {
        if (resultAnimation == null && IsResultLoaded())
        {
            resultAnimation = PrepareResult();
            kx_uo.FadeIn();
        }

        // The screen fades to black before the result and again after it.
        bool isScreenBlack = m_fade && !kx_uo.IsFade();
        if (isScreenBlack && !m_web_request)
            ToggleResult();
    }

    /// <summary>Sends the request. If the player isn't logged in, the result is calculated locally instead.</summary>
    protected void Request()
    {
        bool isLoggedIn = Logined.Instance.IsLogined;
        m_web_request = isLoggedIn;
        if (isLoggedIn)
            SendRequest();
        else
            StartFade();
    }

    protected abstract void SendRequest();

    /// <summary>Updates the missions and starts the fade. After an error, offers a retry and returns false.</summary>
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
        // Leaving through the footer now would skip the result.
        Bars.SetButtonEnable(false);
        kx_uo.Fade();
        m_fade = true;
    }

    /// <summary>Applies the changes and starts the result animation. Called while the screen is black.</summary>
    protected abstract void StartResult();

    /// <summary>Updates the screen after the result. Called while the screen is black.</summary>
    protected abstract void OnResultClosed();

    bool IsResultLoaded() =>
        !SceneObject.Find<kx_SceneManager>().IsLoadingAdditive() && Scenes.Get(resultScene) is { Done: true };

    /// <summary>Hides all root objects of the result scene except for the result, and returns the result.</summary>
    T PrepareResult()
    {
        var roots = Scenes.Get(resultScene)!.Roots;
        foreach (var root in roots)
            root.SetActive(root.Name == MainRootName);
        return roots.First(static root => root.Name == MainRootName).Get<T>();
    }

    /// <summary>Opens or closes the result while the screen is black.</summary>
    void ToggleResult()
    {
        if (resultAnimation!.IsShown)
            HideResult(resultAnimation);
        else
            ShowResult();

        kx_uo.FadeIn();
        m_fade = false;
    }

    void ShowResult()
    {
        StartResult();
        Bars.Close();
        CommonDialog.Instance.Close();
    }

    void HideResult(T animation)
    {
        animation.UnloadTexture();
        animation.Root.Self.SetActive(false);
        OnResultClosed();
        Bars.Open();
    }
}
