using System.Collections;

namespace Velmira;

/// <summary>Screen that shows the explanations before a tutorial stage.</summary>
public class TutorialPazzleMain : ScreenBase
{
    public SceneObject UiRoot;
    public Picture Bg;

    /// <summary>For testing: number of the tutorial step to show. 0 for the step that belongs to the stage.</summary>
    public int DebugTutorialNo;

    PazzleTutorial? tutorial;
    bool isFading = true;

    protected override void OnStart()
    {
        int tutorialNo = DebugTutorialNo >= 1 ? DebugTutorialNo : PazzleData.TutorialNum;
        tutorial = PazzleTutorial.LoadData(tutorialNo, UiRoot);
        if (tutorial != null)
        {
            tutorial.Play(tutorialNo, callback: null);
            tutorial.MofuActive(false);
        }

        Common.SetTexture(Bg, CommonResourceLoad.LoadTextureTitle("TTL_bg"));
        StartRoutine(FadeIn());
    }

    protected override void OnFrame()
    {
        if (!isFading && (tutorial == null || !tutorial.IsBusy()))
            StartRoutine(StartStage());
    }

    IEnumerator FadeIn()
    {
        yield return ScreenMain.FadeFromBlack();
        isFading = false;
    }

    IEnumerator StartStage()
    {
        isFading = true;
        yield return ScreenMain.FadeToBlack();
        NullScene.MoveNextScene("Game");
    }
}
