namespace Platform;

internal static class SceneFile
{
    internal static bool Exists(string name) => false;

    internal static void Build(Scene scene)
    {
    }
}
