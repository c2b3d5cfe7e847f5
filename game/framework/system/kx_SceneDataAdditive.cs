namespace Velmira;

/// <summary>A scene that was loaded in addition to the current one.</summary>
public class kx_SceneDataAdditive
{
    public Scene SceneData;
    public string Name = "";

    /// <summary>Empty until the scene is loaded.</summary>
    public SceneObject[] Roots = [];

    public bool LoadAsyncWait => !SceneData.Done;
}
