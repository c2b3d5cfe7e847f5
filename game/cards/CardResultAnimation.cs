using System.Collections;

namespace Velmira;

/// <summary>
/// Base class for the result screens of lessons and evolutions. A result screen is a separate scene on top of the card
/// screen. The player can skip the animation and then tap to close the screen.
/// </summary>
public abstract class CardResultAnimation : ScreenBase
{
    public UiRoot Root;
    public SceneObject SkipButton;

    // Decoration that is hidden when the player skips the animation.
    public SceneObject[] VanishObjects = [];
    public Sprite[] VanishSprite = [];
    public AnimPlayer[] VanishAnimator = [];

    Action? m_end_callback;

    /// <summary>Whether the result screen is visible. It covers the card screen and blocks its touch input.</summary>
    public bool IsShown => Root.Self.Active;

    /// <summary>Sets a callback that is called once, when the player closes the result screen.</summary>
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
        bool isOpenedOnItsOwn = Scenes.Get(Scenes.Active)!.Roots.Contains(Self);
        if (isOpenedOnItsOwn)
            PlaySample();
    }

    /// <summary>Plays the animation with sample data. Called if a developer opens the scene directly.</summary>
    protected abstract void PlaySample();

    /// <summary>Skips to the end of the animation.</summary>
    protected abstract void Skip();

    /// <summary>
    /// Shows the skip button and the decoration, which are hidden when the player skips the animation.
    /// </summary>
    protected void ShowSkippableParts()
    {
        SetDecorationVisible(true);
        SkipButton.SetActive(true);
    }

    /// <summary>Shows a notice if missions were cleared, then calls the end callback.</summary>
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
        foreach (var decoration in VanishObjects)
        {
            if (decoration.ChildCount == 0)
            {
                decoration.SetActive(visible);
                continue;
            }

            // Keep the parent active, so that its animation continues and plays the sound effect.
            foreach (var child in decoration.Children)
                child.SetActive(visible);
        }

        foreach (var sprite in VanishSprite)
            sprite.Enabled = visible;

        foreach (var player in VanishAnimator)
            player.Enabled = visible;
    }
}
