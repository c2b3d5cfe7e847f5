namespace Velmira;

public static class ComponentExtensions
{
    /// <summary>
    /// Searches the component's object and its descendants for an object with the given name. Returns null if there is
    /// none.
    /// </summary>
    public static SceneObject FindDeep(this Component self, string name, bool includeInactive = false) =>
        self.Self.FindDeep(name, includeInactive);
}
