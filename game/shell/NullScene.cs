namespace Velmira;

/// <summary>
/// Changes scenes: fades out, loads an empty scene and then the target scene. This way, two screens are never in memory
/// at the same time.
/// </summary>
public class NullScene : Component
{
    const string EmptyScene = "NullScene";

    // Steps of a scene change: start the fade-out (reqMove), wait for it to finish (reqFade), load the target scene.
    // reqDone is true if no scene change is in progress.
    static bool reqMove;
    static bool reqFade;
    static bool reqDone = true;
    static bool isRoot;
    static string nextScene = "", fromScene = "";
    static int backNum;
    static Action? sceneEndCallback;

    kx_SceneManager sceneManager;
    kx_SystemFade systemFade;

    /// <summary>Whether a scene change is in progress.</summary>
    public static bool IsMoving => !reqDone || Scenes.Active == EmptyScene;

    /// <summary>Opens a scene from which the player can return to the current one.</summary>
    public static void MoveNextScene(string scene_name)
    {
        nextScene = scene_name;
        StartMove(toRoot: false, backCount: 0);
    }

    /// <summary>Opens a scene and clears the scene history.</summary>
    public static void MoveNextRootScene(string scene_name)
    {
        nextScene = scene_name;
        StartMove(toRoot: true, backCount: 0);
    }

    public static void MoveSceneBack(int back_num) => StartMove(toRoot: false, back_num);

    /// <summary>
    /// Sets a callback that runs once when the current scene is left, before its objects are destroyed.
    /// </summary>
    public static void SetSceneEndCallback(Action? callback) => sceneEndCallback = callback;

    protected override void OnCreate()
    {
        sceneManager = Get<kx_SceneManager>();
        systemFade = kx_uo.GetFade();
    }

    protected override void OnFrame()
    {
        if (reqDone)
            return;

        if (Scenes.Active == EmptyScene)
        {
            reqDone = true;
            LoadTarget();
            Resources.Collect();
            return;
        }

        bool isLoadingScene = sceneManager != null && sceneManager.IsBusy();
        bool wasOtherSceneOpened = Scenes.Active != fromScene || isLoadingScene;
        if (wasOtherSceneOpened)
        {
            // Cancel the change, because another scene was opened in the meantime, such as the title after an error.
            reqDone = true;
            return;
        }

        if (reqMove)
        {
            reqMove = false;
            reqFade = true;

            // Start the fade-out even if a fade-in is still running.
            if (!systemFade.IsFadingOut())
                systemFade.Fade(1f, systemFade.FadeFrameDefault);
        }

        if (reqFade && !systemFade.IsBusy())
        {
            reqFade = false;
            LeaveCurrentScene();
        }
    }

    static void StartMove(bool toRoot, int backCount)
    {
        fromScene = Scenes.Active;
        isRoot = toRoot;
        backNum = backCount;
        reqMove = true;
        reqFade = false;
        reqDone = false;
    }

    static void LeaveCurrentScene()
    {
        try
        {
            sceneEndCallback?.Invoke();
        }
        finally
        {
            sceneEndCallback = null;
            Scenes.Load(EmptyScene);
            Resources.Collect();
        }
    }

    void LoadTarget()
    {
        if (sceneManager == null)
        {
            if (backNum == 0)
                Scenes.Load(nextScene);
            return;
        }

        bool isTargetLoading = TryLoadTarget();
        if (isTargetLoading || sceneManager.IsBusy())
            return;

        string move = backNum != 0 ? $"go back {backNum} scenes" : $"open {nextScene}";
        Log.Line($"Can't {move}.");

        // Reopen the scene that the player has just left. Otherwise, the screen would stay black.
        sceneManager.ReloadScene();
    }

    bool TryLoadTarget()
    {
        if (backNum != 0)
            return sceneManager.LoadSceneBack(backNum);
        if (!Scenes.Exists(nextScene))
            return false;
        return isRoot ? sceneManager.LoadSceneRoot(nextScene) : sceneManager.LoadSceneNextAdd(nextScene);
    }
}
