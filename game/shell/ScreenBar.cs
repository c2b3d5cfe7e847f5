using System.Collections;
using System.Numerics;

namespace Velmira;

/// <summary>
/// Base class for the header and the footer. Lets the current screen save its changes before another one opens.
/// </summary>
public abstract class ScreenBar : ScreenBase
{
    const float DisabledAlpha = 0.35f;

    public float SlidePos = 100;
    public float SlideTime = 0.2f;

    /// <summary>The visible part. The bar itself is always active.</summary>
    public SceneObject Frame;

    /// <summary>
    /// Blocks touches while the bar opens another screen. Otherwise, a dialog opened in the meantime would stay open on
    /// the next screen.
    /// </summary>
    public SceneObject Guard;

    float anchoredY;
    Action? m_exit_callback;
    bool m_exit_callback_wait;
    Scene? exitCallbackScene;
    Routine? leaveRoutine;
    Scene? leavingScene;

    /// <summary>Whether this bar is opening another screen.</summary>
    protected bool SceneMove => leaveRoutine is { Done: false };

    protected abstract string BackgroundTextureName { get; }

    /// <summary>Direction in which the bar slides out: 1 for up, −1 for down.</summary>
    protected abstract float HideDirection { get; }

    static Scene? CurrentScene => Scenes.Get(Scenes.Active);

    /// <summary>Whether another screen has opened since the player tapped the bar.</summary>
    bool HasSceneChanged => leavingScene != CurrentScene;

    public void Close() => Frame.SetActive(false);

    /// <summary>Shows or hides the bar without resetting its position.</summary>
    public void SetActive(bool active) => Frame.SetActive(active);

    public void SlideOut() => Slide(anchoredY, anchoredY + (HideDirection * SlidePos));

    public void SlideIn() => Slide(anchoredY + (HideDirection * SlidePos), anchoredY);

    /// <summary>
    /// Sets a callback that runs before the bar opens another screen. The bar then waits until
    /// <see cref="DisableExitCallbackWait"/> is called.
    /// </summary>
    public void SetExitCallback(Action? func)
    {
        m_exit_callback = func;
        m_exit_callback_wait = true;
        exitCallbackScene = CurrentScene;
    }

    public void DisableExitCallbackWait()
    {
        m_exit_callback = null;
        m_exit_callback_wait = false;
    }

    protected void Initialize()
    {
        anchoredY = Common.CalcAnchorPos(Self.Parent.Get<UiRoot>(), Frame.Position.Y);
        Frame.SetActive(false);
    }

    /// <summary>Shows the bar in its normal position.</summary>
    protected void Show()
    {
        if (leaveRoutine != null && HasSceneChanged)
        {
            // While the bar was waiting for the exit callback, the player left the screen in another way.
            StopRoutine(leaveRoutine);
        }

        Guard.SetActive(SceneMove);

        // Set the texture here, because the bar may have been created before its textures were downloaded.
        Common.SetTexture(Frame.Get<Picture>(), CommonResourceLoad.LoadTextureHeaderFooter(BackgroundTextureName));

        Frame.Get<TweenPosition>().Enabled = false;
        Frame.Position = Frame.Position with { Y = anchoredY };
        Frame.SetActive(true);
    }

    /// <summary>Enables a button, or disables and fades it.</summary>
    protected static void ShowButton(Collider button, bool enable)
    {
        button.Enabled = enable;
        button.Get<Widget>().Alpha = enable ? 1 : DisabledAlpha;
    }

    /// <param name="beforeMove">Called right before the next screen is opened.</param>
    protected void LeaveScreen(string scene, string bgm, Action? beforeMove = null)
    {
        if (NullScene.IsMoving || kx_uo.GetFade().IsFadingOut())
            return;

        leavingScene = CurrentScene;
        Guard.SetActive(true);
        Common.PlaySe("SE_TAP");
        leaveRoutine = StartRoutine(LeaveScreenRoutine(scene, bgm, beforeMove));
    }

    IEnumerator LeaveScreenRoutine(string scene, string bgm, Action? beforeMove)
    {
        yield return RunExitCallback();
        if (HasSceneChanged)
        {
            // Another screen has already opened, such as the title after an error while saving.
            Guard.SetActive(false);
            yield break;
        }

        m_exit_callback = null;
        StopScreenRoutines();
        yield return ScreenMain.FadeToBlack();

        // Do nothing if the old screen is already opening another one.
        if (!NullScene.IsMoving)
        {
            Bars.Close();
            Common.PlayBgm(bgm);
            beforeMove?.Invoke();
            NullScene.MoveNextRootScene(scene);
        }

        while (NullScene.IsMoving)
            yield return null;

        Guard.SetActive(false);
    }

    /// <summary>Runs the exit callback, then waits until <see cref="DisableExitCallbackWait"/> is called.</summary>
    IEnumerator RunExitCallback()
    {
        // Ignore the callback if its screen is no longer open.
        if (m_exit_callback == null || exitCallbackScene != CurrentScene)
            yield break;

        m_exit_callback();
        while (m_exit_callback_wait && !HasSceneChanged)
            yield return null;
    }

    /// <summary>
    /// Stops the routines of the old screen, so that they don't open dialogs or send requests on the next one.
    /// </summary>
    void StopScreenRoutines()
    {
        foreach (var screen in leavingScene!.Roots.SelectMany(static root => root.GetAll<ScreenBase>()))
        {
            // The scene may contain the bar itself.
            if (screen != this)
                screen.StopRoutines();
        }
    }

    void Slide(float from, float to)
    {
        var tween = Frame.Get<TweenPosition>();
        tween.From = new Vector3(0, from, 0);
        tween.To = new Vector3(0, to, 0);
        tween.Duration = SlideTime;
        tween.Restart();
    }
}
