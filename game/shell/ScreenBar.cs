using System.Collections;
using System.Numerics;

namespace Velmira;

/// <summary>
/// What the status bar and the tab bar have in common: they slide in and out, and they leave a screen only after
/// that screen has saved what it must.
/// </summary>
public abstract class ScreenBar : ScreenBase
{
    public float SlidePos = 100;
    public float SlideTime = 0.2f;

    /// <summary>The visible part; the bar itself stays shown for the whole run.</summary>
    public SceneObject Frame;

    /// <summary>Takes all touches of a screen that is being left: a dialog opened now would outlive it.</summary>
    public SceneObject Guard;

    float anchoredY;
    Action? m_exit_callback;
    bool m_exit_callback_wait;
    Scene? exitCallbackScene;
    Routine? leaveRoutine;
    Scene? leavingScene;

    /// <summary>A move started by the bar is under way.</summary>
    protected bool SceneMove => leaveRoutine is { Done: false };

    /// <summary>The picture behind everything in the bar.</summary>
    protected abstract string BackgroundTexture { get; }

    /// <summary>Up is positive: where the bar goes to be out of sight.</summary>
    protected abstract float HiddenDirection { get; }

    static Scene? CurrentScene => Scenes.Get(Scenes.Active);

    public void Close() => Frame.SetActive(false);

    /// <summary>Shows or hides the bar where it is; <see cref="Show"/> first puts it back in its place.</summary>
    public void SetActive(bool active) => Frame.SetActive(active);

    public void SlideOut() => Slide(anchoredY, anchoredY + (HiddenDirection * SlidePos));

    public void SlideIn() => Slide(anchoredY + (HiddenDirection * SlidePos), anchoredY);

    /// <summary>
    /// Stores what the current screen must do before the bar may leave it. The bar then waits for
    /// <see cref="DisableExitCallbackWait"/>.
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

    /// <summary>Puts the bar back in its place, whatever the last screen did with it.</summary>
    protected void Show()
    {
        if (leavingScene != CurrentScene)
        {
            // The screen never let go, and the player came here by another way.
            StopRoutine(leaveRoutine!);
        }
        Guard.SetActive(SceneMove);
        // Not once when the bar is made: the clock of the stamina may ask for it before its pictures are downloaded.
        Common.SetTexture(Frame.Get<Picture>(), CommonResourceLoad.LoadTextureHeaderFooter(BackgroundTexture));
        Frame.Get<TweenPosition>().Enabled = false;
        Frame.Position = Frame.Position with { Y = anchoredY };
        Frame.SetActive(true);
    }

    /// <param name="beforeMove">Runs right before the move.</param>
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
        // A screen that is gone has nothing left to save.
        if (m_exit_callback != null && exitCallbackScene == CurrentScene)
        {
            m_exit_callback();
            while (m_exit_callback_wait && leavingScene == CurrentScene)
                yield return null;
            if (leavingScene != CurrentScene)
            {
                // The save failed, and its error dialog has led to the title.
                Guard.SetActive(false);
                yield break;
            }
        }
        m_exit_callback = null;
        // What the screen was still about to do, a dialog or a request, would follow the player. The bar itself may stand in it.
        foreach (var screen in leavingScene!.Roots.SelectMany(static root => root.GetAll<ScreenBase>()))
        {
            if (screen != this)
                screen.StopRoutines();
        }
        yield return ScreenMain.FadeToBlack();
        // The screen had begun to leave by itself.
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

    void Slide(float from, float to)
    {
        var tween = Frame.Get<TweenPosition>();
        tween.From = new Vector3(0, from, 0);
        tween.To = new Vector3(0, to, 0);
        tween.Duration = SlideTime;
        tween.Restart();
    }
}
