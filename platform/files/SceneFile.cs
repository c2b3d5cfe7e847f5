namespace Platform;

/// <summary>Builds the objects of a scene or of a stored template from their file.</summary>
internal static class SceneFile
{
    internal static bool Exists(string name) => ContentFolder.Find($"Scenes/{name}.xml") != null;

    internal static void Build(Scene scene)
    {
    }

    /// <summary>A stored template, whose objects belong to no scene.</summary>
    internal static SceneObject? Template(string name, byte[] file) => null;
}
