namespace Velmira;

public static class SceneObjectExtensions
{
    /// <summary>
    /// Searches this object and its descendants for an object with the given name. Returns null if there is none.
    /// </summary>
    public static SceneObject FindDeep(this SceneObject self, string name, bool includeInactive = true)
    {
        if (!includeInactive && !self.IsShown)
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

    /// <summary>
    /// Creates the components of hidden descendants and decodes their images, so that the game doesn't stutter when
    /// they are first shown.
    /// </summary>
    public static void PreloadHiddenChildren(this SceneObject self)
    {
        foreach (var child in self.Children)
        {
            bool wasActive = child.Active;
            child.SetActive(true);
            if (child.Get<Widget>() is { } widget)
                widget.Prepare();
            child.PreloadHiddenChildren();
            child.SetActive(wasActive);
        }
    }
}
