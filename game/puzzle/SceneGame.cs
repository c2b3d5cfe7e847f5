namespace Velmira;

/// <summary>Holds the scenes of one stage: the puzzle, the rhythm part and the result.</summary>
public class SceneGame : Component
{
    /// <summary>The object of a waiting scene that takes what others hand over.</summary>
    const string MainObject = "_main";

    /// <summary>The server's name for the running play; "" without one.</summary>
    public static string GameId = "";

    /// <summary>The puzzle comes first.</summary>
    public string[] SceneList = [];

    kx_SceneManager sceneManager;
    PazzleManager puzzle;
    bool isLoading;

    /// <summary>The stage is not to be seen yet.</summary>
    public bool IsLoading => isLoading;

    /// <summary>The stage is known to the server, which waits for its end.</summary>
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

    /// <summary>Frees what the puzzle loaded.</summary>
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
            sceneManager.LoadSceneAdditive(name, true);
        isLoading = true;
    }

    protected override void OnLateFrame()
    {
        if (!isLoading || sceneManager.IsLoadingAdditive())
            return;
        if (puzzle == null)
            HideOtherScenes();
        // The curtain would rise in jerks.
        if (Resources.IsPreparing)
            return;
        CommonLoading.Instance.Close(CommonLoading.ScreenType.NORMAL_LOADING);
        // It stays for a moment after a short load; the lights go up without it.
        if (CommonLoading.Instance.NormalLoading.IsShown)
            return;
        isLoading = false;
        kx_uo.FadeIn();
    }

    /// <summary>Leaves the puzzle alone on the screen.</summary>
    void HideOtherScenes()
    {
        puzzle = GetRoots(SceneList[0]).Select(static root => root.GetInChildren<PazzleManager>(true)).First(static found => found != null);
        foreach (string name in SceneList.Skip(1))
        {
            foreach (var root in GetRoots(name))
                root.SetActive(name is "GameBonusIn" or "GameResult" && root.Name == MainObject);
        }
    }

    SceneObject[] GetRoots(string name) => sceneManager.GetDataAdditive(name)?.Roots ?? [];
}
