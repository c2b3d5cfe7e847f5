namespace Velmira;

public static class SceneObjectExtensions
{
    /// <summary>The first object with that name, from this one down; null when there is none.</summary>
    public static SceneObject FindDeep(this SceneObject self, string name, bool includeInactive = true)
    {
        if (!includeInactive && !self.Shown)
            return null!;
        if (self.Name == name)
            return self;
        for (int i = 0; i < self.ChildCount; i++)
        {
            var found = self.Child(i).FindDeep(name, includeInactive);
            if (found != null)
                return found;
        }
        return null!;
    }
}
