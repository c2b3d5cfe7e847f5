namespace Platform;

/// <summary>A loaded scene, or one that is about to be.</summary>
public sealed class Scene : IPending
{
    internal Scene(string name) => Name = name;

    public string Name { get; }

    /// <summary>True once the scene's objects are created.</summary>
    public bool Done { get; internal set; }

    public SceneObject[] Roots => RootList.ToArray();

    internal List<SceneObject> RootList { get; } = [];
}
