namespace Velmira;

/// <summary>Loads the scenes of a stage (puzzle, rhythm game and result) and switches between them.</summary>
public class SceneGame : Component
{
    /// <summary>
    /// Name of the object that stays active while its scene is hidden, so that other scenes can pass data to it.
    /// </summary>
    const string MainObjectName = "_main";

    /// <summary>ID that the server has assigned to this attempt at the stage, or "".</summary>
    public static string GameId = "";

    /// <summary>Names of the scenes. The puzzle must be the first.</summary>
    public string[] SceneList = [];

    kx_SceneManager sceneManager;
    PazzleManager puzzle;

    string PuzzleScene => SceneList[0];

    /// <summary>Whether the stage is still hidden by the loading screen.</summary>
    public bool IsLoading { get; private set; }

    /// <summary>Whether the server is waiting for the result of this stage.</summary>
    public static bool IsServerConnect() => Logined.Instance.IsLogined && !string.IsNullOrEmpty(GameId);

    public void SetSceneActive(string name, bool active)
    {
        int index = Array.IndexOf(SceneList, name);
        if (index < 0)
            return;

        if (name == "GameResult" && active)
            SceneObject.Find<SceneGameResult>().RequestPazzleResult();
        SetSceneActive(index, active);
    }

    public void SetSceneActive(int index, bool active)
    {
        if (index >= 0 && index < SceneList.Length)
            sceneManager.SetActiveAdditiveRoot(SceneList[index], active);
    }

    /// <summary>Unloads everything that the puzzle has loaded.</summary>
    public void Release()
    {
        if (puzzle != null)
            puzzle.Release();
    }

    protected override void OnCreate() => sceneManager = SceneObject.Find<kx_SceneManager>();

    protected override void OnEnd() => PazzleData.ResetMasterStage();

    protected override void OnStart()
    {
        if (sceneManager == null)
            return;

        CommonLoading.Instance.Open(CommonLoading.ScreenType.NORMAL_LOADING);
        foreach (string name in SceneList)
            sceneManager.LoadSceneAdditive(name, is_async: true);
        IsLoading = true;
    }

    protected override void OnLateFrame()
    {
        if (!IsLoading || sceneManager.IsLoadingAdditive())
            return;

        if (puzzle == null)
        {
            puzzle = FindPuzzle();
            HideOtherScenes();
        }

        // Wait until everything is loaded, so that the fade-in doesn't stutter.
        if (Resources.IsPreparing)
            return;

        CommonLoading.Instance.Close(CommonLoading.ScreenType.NORMAL_LOADING);
        // The loading screen has a minimum duration, so wait until it is gone.
        if (CommonLoading.Instance.NormalLoading.IsShown)
            return;

        IsLoading = false;
        kx_uo.FadeIn();
    }

    PazzleManager FindPuzzle()
    {
        var managers = GetRoots(PuzzleScene).Select(static root => root.GetInChildren<PazzleManager>(includeHidden: true));
        return managers.First(static manager => manager != null);
    }

    /// <summary>Hides all scenes except the puzzle. Two of their main objects stay active to receive data.</summary>
    void HideOtherScenes()
    {
        foreach (string name in SceneList.Where(name => name != PuzzleScene))
        {
            bool keepsMainObject = name is "GameBonusIn" or "GameResult";
            foreach (var root in GetRoots(name))
                root.SetActive(keepsMainObject && root.Name == MainObjectName);
        }
    }

    SceneObject[] GetRoots(string name) => sceneManager.GetDataAdditive(name)?.Roots ?? [];
}
