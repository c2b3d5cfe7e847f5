using System.Collections;
using net;

namespace Velmira;

/// <summary>Base class for the screens that uncover new panels after a stage and show the completion reward.</summary>
public abstract class PanelOpening : PanelScreen
{
    /// <summary>Delay between the light effect and the sound when panels open, in seconds.</summary>
    const float BurstSoundDelay = 0.3f;

    /// <summary>Delay between the sound and the voice line of the completion effect, in seconds.</summary>
    const float CompletionVoiceDelay = 2.5f;

    /// <summary>The panel animation. Starts when enabled.</summary>
    public AnimPlayer OpenAnim;

    public SceneObject[] OpenEffect = [];
    public SceneObject CompleteEffect;
    public SceneObject NextButton;

    // Delays in seconds before the panels light up, their covers disappear, and the completion effect starts.
    public float OpenTiming, UnActiveTiming, CompEffectTiming;

    bool isLeaving;

    /// <summary>Notifies the server that the player has seen the new panels.</summary>
    protected abstract IEnumerator ReportPanelsSeen();

    protected abstract IEnumerator ClaimReward();

    protected static void OpenStorySelect() => NullScene.MoveNextRootScene("StorySelect");

    /// <summary>
    /// Notifies the server that the player has seen the new panels, and requests the reward if all panels are open.
    /// Leaves the screen if a request fails.
    /// </summary>
    protected IEnumerator ReportNewPanels(IPanels panels)
    {
        yield return ReportPanelsSeen();
        if (!RequestSucceeded)
        {
            OpenStorySelect();
            yield break;
        }

        if (!panels.IsFull)
            yield break;

        yield return ClaimReward();
        if (RequestSucceeded)
            panels.State = PanelsState.Got;
        else
            OpenStorySelect();
    }

    /// <summary>Shows the picture or record as it was before the player won the new panels.</summary>
    protected void ShowOpenedPanels(IPanelArt artwork, Texture? picture, IPanels panels)
    {
        Title_Label.Text = artwork.Name;
        ID_Label.Text = artwork.Number;
        Common.SetTexture(Art, picture);

        for (int i = 0; i < panels.Panels.Count; i++)
            ClosePanel[i].Self.SetActive(panels.Panels[i] != (int)PanelState.Opened);
        foreach (var light in OpenEffect)
            light.SetActive(false);
    }

    protected IEnumerator PlayOpening(List<int> newPanels, IPanelArt artwork, IPanels panels)
    {
        yield return FadeFromBlack();
        if (newPanels.Count > 0)
            yield return AnimatePanels(newPanels);

        if (panels.IsFull)
            yield return PlayCompletion(artwork.Reward);
        else
            NextButton.SetActive(true);
    }

    IEnumerator AnimatePanels(List<int> newPanels)
    {
        yield return Wait.Seconds(OpenTiming);
        foreach (int panel in newPanels)
            OpenEffect[panel].SetActive(true);
        OpenAnim.Enabled = true;

        yield return Wait.Seconds(BurstSoundDelay);
        Common.PlaySe("BLOCK_BURST");

        yield return Wait.Seconds(UnActiveTiming - BurstSoundDelay);
        foreach (int panel in newPanels)
        {
            ClosePanel[panel].Self.SetActive(false);
            OpenEffect[panel].SetActive(false);
        }
    }

    /// <summary>Plays the completion effect, waits for a touch and shows the reward.</summary>
    IEnumerator PlayCompletion(RewardSlot reward)
    {
        yield return Wait.Seconds(CompEffectTiming);
        CompleteEffect.SetActive(true);
        Common.PlaySe("RES_SUCCESS");

        yield return Wait.Seconds(CompletionVoiceDelay);
        kx_uo.GetSound().PlayVoice("VO_TENS_MAX");

        while (!HasTouchBegun)
            yield return null;
        yield return null;

        CompleteEffect.SetActive(false);
        ShowReward(reward);
    }

    public void PushCompOK()
    {
        Common.PlaySe("SE_OK");
        CompleteRoot.SetActive(false);
        NextButton.SetActive(true);
    }

    /// <summary>Called for taps on the button and on the background.</summary>
    public void PushNext()
    {
        if (isLeaving || !NextButton.Active)
            return;

        isLeaving = true;
        Common.PlaySe("SE_OK");
        StoryMain.FromHomeEvent = false;
        StoryMain.FromHomeEventId = "";
        Leave();
    }

    protected virtual void Leave() => OpenStorySelect();
}
