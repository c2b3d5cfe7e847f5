using System.Collections;

namespace Velmira;

/// <summary>
/// What the results of lesson and evolution have in common: they lie in a scene of their own beside the screen, can be
/// skipped, and end with a tap.
/// </summary>
public abstract class CardResultAnime : ScreenBase
{
    public UiRoot Root;
    public SceneObject SkipButton;

    // The decoration that a skip puts away.
    public SceneObject[] VanishObjects = [];
    public Sprite[] VanishSprite = [];
    public AnimPlayer[] VanishAnimator = [];

    Action? m_end_callback;

    /// <summary>Covers the screen below, taps included.</summary>
    public bool IsShown => Root.Self.Active;

    /// <summary>Runs once, after the player's last tap.</summary>
    public void SetEndCallback(Action callback) => m_end_callback = callback;

    public void PushSkip()
    {
        Common.PlaySe("SE_OK");
        StartRoutine(SkipAtFrameEnd());
    }

    public abstract void UnloadTexture();

    protected override void OnStart()
    {
        Common.BringAnchorPosY(Root, SkipButton);
        UserPrefs.Instance.NewMissionClear = false;
        if (Scenes.Get(Scenes.Active)!.Roots.Contains(Self))
            PlaySample();
    }

    /// <summary>For developers, who open the scene alone, not beside a screen.</summary>
    protected abstract void PlaySample();

    /// <summary>Shows the state that the animation would have reached.</summary>
    protected abstract void Skip();

    /// <summary>Brings back what an earlier skip put away.</summary>
    protected void ResetSkip()
    {
        SetDecorationVisible(true);
        SkipButton.SetActive(true);
    }

    protected IEnumerator Finish()
    {
        if (UserPrefs.Instance.NewMissionClear)
            yield return NoticeDialog.ShowMissionCleared();
        Once.Run(ref m_end_callback);
    }

    IEnumerator SkipAtFrameEnd()
    {
        yield return Wait.FrameEnd;
        SetDecorationVisible(false);
        SkipButton.SetActive(false);
        Skip();
    }

    void SetDecorationVisible(bool visible)
    {
        foreach (var item in VanishObjects)
        {
            if (item.ChildCount == 0)
                item.SetActive(visible);
            foreach (var child in item.Children)
                child.SetActive(visible);
        }
        foreach (var sprite in VanishSprite)
            sprite.Enabled = visible;
        foreach (var player in VanishAnimator)
            player.Enabled = visible;
    }
}
