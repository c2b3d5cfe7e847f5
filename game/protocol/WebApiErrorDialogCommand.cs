namespace Velmira;

/// <summary>
/// What the buttons of the error dialog do. The screen whose request failed stores its actions; each runs once, and a
/// button without one starts the game again at the logo.
/// </summary>
public class WebApiErrorDialogCommand : Component
{
    static WebApiErrorDialogCommand m_instance;

    Action? OkCallback, RetryCallback, CloseCallback, TitleCallback;

    public static WebApiErrorDialogCommand Instance => m_instance == null
        ? m_instance = kx_uo.GetInstance<WebApiErrorDialogCommand>("WebApiErrorDialogCommand") : m_instance;

    protected override void OnCreate() => Self.Keep();

    public void SetOkAction(Action? action) => OkCallback = action;

    public void SetRetryAction(Action? action) => RetryCallback = action;

    public void SetCloseAction(Action? action) => CloseCallback = action;

    public void SetTitleAction(Action? action) => TitleCallback = action;

    /// <summary>Retry sends the failed request again, with its old id; so does close, unless it has something else to do.</summary>
    public void SetResendAction(Action send, Action? close = null)
    {
        void Resend()
        {
            if (IsOwnerDestroyed(send))
            {
                DefaultAction();
                return;
            }
            vosk.Web.SetRetryMode(true);
            send();
        }
        SetRetryAction(Resend);
        SetCloseAction(close ?? Resend);
    }

    public void ButtonAction(CommonDialog.ButtonId id)
    {
        switch (id)
        {
            case CommonDialog.ButtonId.OK: Run(ref OkCallback); break;
            case CommonDialog.ButtonId.GO_TITLE: Run(ref TitleCallback); break;
            case CommonDialog.ButtonId.RETRY: Run(ref RetryCallback); break;
            case CommonDialog.ButtonId.GENERAL_CLOSE: Run(ref CloseCallback); break;
        }
    }

    public void DefaultAction()
    {
        Bars.Close();
        var sound = kx_uo.GetSound();
        if (sound != null) sound.StopBgm();
        SceneObject.Find<kx_SceneManager>().LoadSceneRoot("CoLogo");
    }

    /// <summary>The slot is empty before the action runs, so that the action may fill it again.</summary>
    void Run(ref Action? slot)
    {
        var action = slot;
        slot = null;
        if (action == null || IsOwnerDestroyed(action)) DefaultAction();
        else action();
    }

    static bool IsOwnerDestroyed(Action action) => action.Target is EngineObject owner && owner == null;
}
