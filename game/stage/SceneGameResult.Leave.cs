using System.Collections;

namespace Velmira;

/// <summary>The part of the result screen that leaves the stage. Also used when the player gives up.</summary>
public partial class SceneGameResult
{
    /// <summary>Frees the resources of the puzzle when the player leaves its scene.</summary>
    public static void Release()
    {
        if (pazzleManager != null)
            pazzleManager.Release();
    }

    /// <param name="force_gall">Whether to open the screen for new picture pieces next.</param>
    /// <param name="force_sound_collection">Whether to open the screen for new music record pieces next.</param>
    public static void LoadSceneBack(bool is_tuto, bool force_gall, bool force_sound_collection)
    {
        const int ScenesToTutorialMenu = 3;
        var sceneManager = SceneObject.Find<kx_SceneManager>();
        if (sceneManager == null)
            return;

        NullScene.SetSceneEndCallback(Release);
        RestoreMainTeamVoices();

        if (PazzleEntrance.FromNovel)
        {
            ContinueScenario();
            return;
        }

        StoryMain.SetStartEvent(null);
        StoryMain.ReturnPazzle = true;

        // If the stage gave panels of both a picture and a music record, the player uncovers the record's panel later, on
        // the screen for music records.
        string? rootScene = sceneManager.GetScene(0);
        if (force_gall)
            NullScene.MoveNextRootScene("OpenPanel");
        else if (force_sound_collection)
            NullScene.MoveNextRootScene("OpenSoundPanel");
        else if (is_tuto && rootScene != "StorySelect")
            NullScene.MoveSceneBack(ScenesToTutorialMenu);
        else
            NullScene.MoveNextRootScene("StorySelect");
    }

    /// <summary>Replaces the voices of the stage's team and pieces with those of the player's main team.</summary>
    static void RestoreMainTeamVoices() =>
        kx_uo.GetSound().Get<kx_SoundLoader>().Load(CharacterData.Instance.TeamNum, chara_array: null);

    static void ContinueScenario()
    {
        PazzleEntrance.FromNovel = false;
        ScenarioNovelMain.FromPazzle = true;

        // The label for the other outcome is already empty.
        string label = PazzleEntrance.PazzleClearScenario;
        if (label == "")
            label = PazzleEntrance.PazzleNoClearScenario;
        ScenarioNovelMain.FromPazzleScenario = label;

        CardIcon.DestroyInstance();
        NullScene.MoveNextScene("ScenarioNovel");
    }

    /// <summary>Updates the scenario chapters, because the stage may have unlocked some, and then leaves.</summary>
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
            LoadSceneBack(is_tuto: true, force_gall: false, force_sound_collection: false);
        else
            LoadSceneBack(is_tuto: false, shouldOpenPictureScreen, shouldOpenMusicRecordScreen);
    }
}
