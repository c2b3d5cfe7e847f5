namespace Velmira;

/// <summary>Holds the scenes of one stage: the puzzle, the rhythm part and the result.</summary>
public class SceneGame : Component
{
    /// <summary>The server's name for the running play; "" without one.</summary>
    public static string GameId = "";

    /// <summary>The puzzle comes first.</summary>
    public string[] SceneList = [];

    public static bool IsServerConnect() => Logined.Instance.IsLogined && !string.IsNullOrEmpty(GameId);

    public void SetSceneActive(string name, bool active)
    {
    }

    public void SetSceneActive(int index, bool active)
    {
    }

    public void Release()
    {
    }
}
