namespace Platform;

internal static class ObjectCopy
{
    internal static SceneObject Of(SceneObject source) => SceneObject.Build(source.Name);
}
