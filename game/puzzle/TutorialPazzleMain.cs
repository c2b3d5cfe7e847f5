using System.Collections;

namespace Velmira;

/// <summary>Shows the explanations before a tutorial stage.</summary>
public class TutorialPazzleMain : ScreenBase
{
    public SceneObject UiRoot;
    public Picture Bg;

    /// <summary>For testing: shows this step instead of the stage's own one if it is at least 1.</summary>
    public int DebugTutorialNo;

    PazzleTutorial? tutorial;
    bool isFading = true;

    protected override void OnStart()
    {
        int tutorialNo = DebugTutorialNo >= 1 ? DebugTutorialNo : PazzleData.TutorialNum;
        tutorial = PazzleTutorial.LoadData(tutorialNo, UiRoot);
        if (tutorial != null)
        {
            tutorial.Play(tutorialNo, null);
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
