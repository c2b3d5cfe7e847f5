namespace Velmira;

public static class ComponentExtensions
{
    /// <summary>The first object with that name, from the component's own object down; null when there is none.</summary>
    public static SceneObject FindDeep(this Component self, string name, bool includeInactive = false) =>
        self.Self.FindDeep(name, includeInactive);
}
