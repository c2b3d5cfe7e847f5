using System.Collections;

namespace Velmira;

/// <summary>Explains a practice stage before it begins.</summary>
public class TutorialPazzleMain : ScreenBase
{
    public SceneObject UiRoot;
    public Picture Bg;

    /// <summary>Shows another step than the stage's when it is 1 or more.</summary>
    public int DebugTutorialNo;

    PazzleTutorial? tutorial;
    bool isLeaving = true;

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
        if (!isLeaving && (tutorial == null || !tutorial.IsBusy()))
            StartRoutine(StartStage());
    }

    IEnumerator FadeIn()
    {
        yield return ScreenMain.FadeFromBlack();
        isLeaving = false;
    }

    IEnumerator StartStage()
    {
        isLeaving = true;
        yield return ScreenMain.FadeToBlack();
        NullScene.MoveNextScene("Game");
    }
}
