namespace Velmira;

/// <summary>
/// The one way from screen to screen: fades out, passes through the empty scene and lets the scene stack load
/// the target there, so that two screens are never in memory together.
/// </summary>
public class NullScene : Component
{
    const string EmptyScene = "NullScene";

    static bool reqMove;
    static bool reqFade;
    static bool reqDone = true;
    static bool isRoot;
    static string nextScene = "", fromScene = "";
    static int backNum;
    static Action? sceneEndCallback;

    kx_SceneManager sceneManager;
    kx_SystemFade systemFade;

    /// <summary>A screen is being left, or the next one is not there yet.</summary>
    public static bool IsMoving => !reqDone || Scenes.Active == EmptyScene;

    /// <summary>Opens a screen on top of the current one.</summary>
    public static void MoveNextScene(string scene_name)
    {
        nextScene = scene_name;
        StartMove(toRoot: false, backCount: 0);
    }

    /// <summary>Opens a screen and forgets the way that led here.</summary>
    public static void MoveNextRootScene(string scene_name)
    {
        nextScene = scene_name;
        StartMove(toRoot: true, backCount: 0);
    }

    public static void MoveSceneBack(int back_num) => StartMove(toRoot: false, back_num);

    /// <summary>Runs once, when the current screen is left, while its objects still exist.</summary>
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
        if (Scenes.Active != fromScene || (sceneManager != null && sceneManager.IsBusy()))
        {
            // An error leads to the title.
            reqDone = true;
            return;
        }
        if (reqMove)
        {
            reqMove = false;
            reqFade = true;
            // Also a screen that is still fading in.
            if (!systemFade.IsFadingOut())
                systemFade.Fade(1f, systemFade.FadeFrameDefault);
        }
        if (reqFade && !systemFade.IsBusy())
        {
            reqFade = false;
            UnloadScreen();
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

    static void UnloadScreen()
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
        bool accepted = backNum != 0 ? sceneManager.LoadSceneBack(backNum)
            : !Scenes.Exists(nextScene) ? false
            : isRoot ? sceneManager.LoadSceneRoot(nextScene)
            : sceneManager.LoadSceneNextAdd(nextScene);
        if (!accepted && !sceneManager.IsBusy())
        {
            // Nothing would ever lift the black: the screen that was left is the best place to go on.
            Log.Line($"The scene stack refused {(backNum != 0 ? $"{backNum} back" : nextScene)}.");
            sceneManager.ReloadScene();
        }
    }
}
