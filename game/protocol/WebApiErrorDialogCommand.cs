namespace Velmira;

/// <summary>
/// Actions for the buttons of the error dialog, set by the screen whose request has failed. Each action runs only once.
/// A button without an action restarts the game.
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

    public void ClearActions() => OkCallback = RetryCallback = CloseCallback = TitleCallback = null;

    /// <summary>
    /// Makes the retry button send the request again with the same ID. By default, the close button does the same.
    /// </summary>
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

    /// <summary>Runs an action once. Clears it first, because the action may set a new one.</summary>
    void Run(ref Action? slot)
    {
        var action = slot;
        slot = null;
        if (action == null || IsOwnerDestroyed(action)) DefaultAction();
        else action();
    }

    /// <summary>
    /// Returns whether the object that the action belongs to was destroyed. A destroyed <see cref="EngineObject"/>
    /// equals null.
    /// </summary>
    static bool IsOwnerDestroyed(Action action) => action.Target is EngineObject owner && owner == null;
}
