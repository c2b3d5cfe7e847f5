namespace Velmira;

/// <summary>The one way from screen to screen. Screens only ask; the move runs over the following frames.</summary>
public class NullScene : Component
{
    /// <summary>Opens a screen on top of the current one.</summary>
    public static void MoveNextScene(string scene_name)
    {
    }

    /// <summary>Opens a screen and forgets the way that led here.</summary>
    public static void MoveNextRootScene(string scene_name)
    {
    }

    public static void MoveSceneBack(int back_num)
    {
    }

    /// <summary>Runs once, when the current screen is left, while its objects still exist.</summary>
    public static void SetSceneEndCallback(Action? callback)
    {
    }
}
