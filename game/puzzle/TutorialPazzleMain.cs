using System.Collections;

namespace Velmira;

/// <summary>Explains a practice stage before it begins.</summary>
public class TutorialPazzleMain : SteppedScreen
{
    public SceneObject UiRoot;
    public Picture Bg;

    /// <summary>Shows another step than the stage's when it is 1 or more.</summary>
    public int DebugTutorialNo;

    PazzleTutorial? pazzleTutorial;
    bool Exit = true;

    protected override void OnStart()
    {
        int tutorialNo = DebugTutorialNo >= 1 ? DebugTutorialNo : PazzleData.TutorialNum;
        pazzleTutorial = PazzleTutorial.LoadData(tutorialNo, UiRoot);
        if (pazzleTutorial != null)
        {
            pazzleTutorial.Play(tutorialNo, null);
            pazzleTutorial.MofuActive(false);
        }
        Common.SetTexture(Bg, CommonResourceLoad.LoadTextureTitle("TTL_bg"));
        StartRoutine(FadeIn());
    }

    protected override void OnFrame()
    {
        if (!Exit && (pazzleTutorial == null || !pazzleTutorial.IsBusy()))
            StartRoutine(MoveGame());
    }

    IEnumerator FadeIn()
    {
        yield return ScreenMain.Uncover();
        Exit = false;
    }

    IEnumerator MoveGame()
    {
        Exit = true;
        yield return ScreenMain.Cover();
        NullScene.MoveNextScene("Game");
    }
}
