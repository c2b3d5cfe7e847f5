using System.Collections;

namespace Velmira;

/// <summary>Base class for simple screens, which accept taps between fade-in and fade-out.</summary>
public abstract class ScreenMain : ScreenBase
{
    /// <summary>Duration of the short fades between the startup screens, in frames.</summary>
    internal const int QuickFadeFrames = 8;

    public UiRoot UiRoot;

    /// <summary>Objects that keep their distance from the screen edge on tall screens.</summary>
    public SceneObject[] AnchorObj = [];

    /// <summary>Whether taps are ignored.</summary>
    protected bool busy = true;

    bool isExiting;

    protected override bool IsBusy => busy;

    /// <summary>Whether the game is already leaving this screen.</summary>
    protected bool IsLeaving => isExiting || NullScene.IsMoving || kx_uo.GetFade().IsFadingOut();

    protected static string Text(int message) => WebMasterData.Instance.GetMessage(message);

    /// <summary>Displays a message from the master data. If it's empty, keeps the text from the scene file.</summary>
    protected static void SetMessage(Label label, int message)
    {
        if (Text(message) is { Length: > 0 } text)
            label.Text = text;
    }

    /// <summary>Whether the player has just tapped the screen to continue. Long presses count as well.</summary>
    internal static bool IsScreenTapped => Input.Touches.Length > 0 && Input.Touches[0].Phase == TouchPhase.Ended && !Input.IsSecondTap;

    protected override void OnCreate()
    {
        foreach (var anchor in AnchorObj)
            Common.BringAnchorPosY(UiRoot, anchor);
    }

    /// <summary>Scales the Y positions of the anchored objects in proportion to the screen height.</summary>
    protected void StretchAnchors()
    {
        foreach (var anchor in AnchorObj)
            Common.AspectAnchorPosY(UiRoot, anchor);
    }

    public virtual void PushBackButton()
    {
        if (!busy)
            GoBack();
    }

    /// <summary>Fades in, then accepts taps.</summary>
    protected IEnumerator FadeIn(bool quick = false)
    {
        yield return FadeFromBlack(quick);
        busy = false;
    }

    internal static IEnumerator FadeFromBlack(bool quick = false)
    {
        if (quick)
            kx_uo.GetFade().FadeIn(QuickFadeFrames);
        else
            kx_uo.FadeIn();

        while (kx_uo.IsFade())
            yield return null;
    }

    internal static IEnumerator FadeToBlack(bool quick = false)
    {
        if (quick)
            kx_uo.GetFade().Fade(kx_uo.GetFade().FadeColorDefault, QuickFadeFrames);
        else
            kx_uo.Fade();

        while (kx_uo.IsFade())
            yield return null;
    }

    /// <summary>Fades out, closes the bars and opens the next screen.</summary>
    protected void Exit(Action openNextScreen, bool quick = false)
    {
        if (isExiting)
            return;
        busy = isExiting = true;
        StartRoutine(LeaveScreen(openNextScreen, quick));
    }

    protected void GoBack()
    {
        Common.PlaySe("SE_CANCEL");
        Exit(static () => NullScene.MoveSceneBack(1));
    }

    static IEnumerator LeaveScreen(Action openNextScreen, bool quick)
    {
        yield return FadeToBlack(quick);
        Bars.Close();
        openNextScreen();
    }
}
