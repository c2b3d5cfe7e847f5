using System.Collections;

namespace Velmira;

/// <summary>What the simple screens have in common: they take taps between their fade-in and the fade-out that leaves them.</summary>
public abstract class ScreenMain : ScreenBase
{
    /// <summary>Frames of a fade on the way from the logos to home, where a player only waits.</summary>
    internal const int QuickFadeFrames = 8;

    public UiRoot UiRoot;

    /// <summary>Keep their distance from the edge on tall screens, unless the screen says otherwise.</summary>
    public SceneObject[] AnchorObj = [];

    /// <summary>Taps are ignored.</summary>
    protected bool busy = true;

    bool isExiting;

    protected override bool IsBusy => busy;

    /// <summary>By one of its own buttons or by a bar.</summary>
    protected bool IsLeaving => isExiting || NullScene.IsMoving || kx_uo.GetFade().IsFadingOut();

    protected static string Text(int message) => WebMasterData.Instance.GetMessage(message);

    /// <summary>A text of the master data, or the text that the scene has.</summary>
    protected static void SetMessage(Label label, int message)
    {
        if (Text(message) is { Length: > 0 } text)
            label.Text = text;
    }

    /// <summary>
    /// The player has touched the screen to go on. Slow hands hold it longer than a tap may last, and where nothing else
    /// leads on they would never get away.
    /// </summary>
    internal static bool IsScreenTapped => Input.Touches.Length > 0 && Input.Touches[0].Phase == TouchPhase.Ended && !Input.IsSecondTap;

    protected override void OnCreate()
    {
        foreach (var anchor in AnchorObj)
            Common.BringAnchorPosY(UiRoot, anchor);
    }

    /// <summary>For screens whose objects move apart with the height instead.</summary>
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

    /// <summary>Uncovers the screen, then takes taps.</summary>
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

    /// <summary>Covers the screen, closes the bars, then moves on.</summary>
    protected void Exit(Action move, bool quick = false)
    {
        if (isExiting)
            return;
        busy = isExiting = true;
        StartRoutine(FadeOut(move, quick));
    }

    protected void GoBack()
    {
        Common.PlaySe("SE_CANCEL");
        Exit(static () => NullScene.MoveSceneBack(1));
    }

    static IEnumerator FadeOut(Action move, bool quick)
    {
        yield return FadeToBlack(quick);
        Bars.Close();
        move();
    }
}
