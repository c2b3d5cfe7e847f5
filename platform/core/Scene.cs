namespace Platform;

/// <summary>A scene that is loaded or waiting to be loaded.</summary>
public sealed class Scene : IWaitable
{
    internal Scene(string name) => Name = name;

    public string Name { get; }

    /// <summary>Whether the scene's objects have been created, or loading was canceled.</summary>
    public bool Done { get; internal set; }

    public SceneObject[] Roots => RootList.ToArray();

    internal List<SceneObject> RootList { get; } = [];
}
