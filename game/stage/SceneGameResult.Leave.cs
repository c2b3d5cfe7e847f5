using System.Collections;

namespace Velmira;

/// <summary>The way out of a stage, also for those who never see its result.</summary>
public partial class SceneGameResult
{
    /// <summary>Frees the puzzle once its scene is gone.</summary>
    public static void Release()
    {
        if (pazzleManager != null)
            pazzleManager.Release();
    }

    /// <param name="force_gall">A piece of a picture was won, which is opened next.</param>
    /// <param name="force_sound_collection">The same for a record.</param>
    public static void LoadSceneBack(bool is_tuto, bool force_gall, bool force_sound_collection)
    {
        var sceneManager = SceneObject.Find<kx_SceneManager>();
        if (sceneManager == null)
            return;
        NullScene.SetSceneEndCallback(Release);
        kx_uo.GetSound().Get<kx_SoundLoader>().Load(CharacterData.Instance.TeamNum, null);
        if (PazzleEntrance.FromNovel)
        {
            PazzleEntrance.FromNovel = false;
            ScenarioNovelMain.FromPazzle = true;
            ScenarioNovelMain.FromPazzleScenario =
                PazzleEntrance.PazzleClearScenario != "" ? PazzleEntrance.PazzleClearScenario : PazzleEntrance.PazzleNoClearScenario;
            CardIcon.DestroyInstance();
            NullScene.MoveNextScene("ScenarioNovel");
            return;
        }
        StoryMain.SetStartEvent(null);
        StoryMain.ReturnPazzle = true;
        if (force_gall)
            NullScene.MoveNextRootScene("OpenPanel");
        else if (force_sound_collection)
            NullScene.MoveNextRootScene("OpenSoundPanel");
        else if (is_tuto && sceneManager.GetScene(0) != "StorySelect")
            NullScene.MoveSceneBack(3);
        else
            NullScene.MoveNextRootScene("StorySelect");
    }

    /// <summary>What the play has opened elsewhere is known before the next screen shows it.</summary>
    IEnumerator EndResult()
    {
        yield return UserPrefs.Instance.CallWebAPIChapterState();
        if (UserPrefs.Instance.NewMissionClear)
            yield return NoticeDialog.ShowMissionCleared();
        PushOk();
    }

    public void PushOk()
    {
        if (PazzleData.TutorialNum >= 1)
            LoadSceneBack(true, false, false);
        else
            LoadSceneBack(false, opensPicturePiece, opensRecordPiece);
    }
}
