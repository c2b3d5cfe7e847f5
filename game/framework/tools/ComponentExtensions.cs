namespace Velmira;

public static class ComponentExtensions
{
    /// <summary>
    /// Returns the first object with this name among the component's object and its descendants. Null if there is none.
    /// </summary>
    public static SceneObject FindDeep(this Component self, string name, bool includeInactive = false) =>
        self.Self.FindDeep(name, includeInactive);
}
