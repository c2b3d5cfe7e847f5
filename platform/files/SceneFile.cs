namespace Platform;

internal static class SceneFile
{
    internal static bool Exists(string name) => false;

    internal static void Build(Scene scene)
    {
    }

    /// <summary>A stored template, whose objects belong to no scene.</summary>
    internal static SceneObject? Template(string name, byte[] file) => null;
}
