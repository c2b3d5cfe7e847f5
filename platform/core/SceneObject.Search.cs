namespace Platform;

/// <summary>Finds objects and components by name, path and class.</summary>
public sealed partial class SceneObject
{
    /// <summary>Whether the object's path is, or ends with, the given one.</summary>
    internal bool IsAt(string path)
    {
        if (!path.EndsWith(Name, StringComparison.Ordinal))
            return false;
        int rest = path.Length - Name.Length;
        return rest == 0 || (rest > 1 && path[rest - 1] == '/' && Parent is not null && Parent.IsAt(path[..(rest - 1)]));
    }

    /// <summary>A child by name, or a deeper object by "A/B"; hidden ones too.</summary>
    public SceneObject FindChild(string path)
    {
        foreach (var child in ChildList)
        {
            if (child.Name == path)
                return child;
        }
        int slash = path.IndexOf('/');
        return slash > 0 ? FindChild(path[..slash])?.FindChild(path[(slash + 1)..])! : null!;
    }

    /// <summary>The first component of the class on the object or below it, depth first.</summary>
    public T GetInChildren<T>(bool hidden = false)
    {
        if (!hidden && !Shown)
            return default!;
        var found = Get<T>();
        for (int i = 0; found is null && i < ChildCount; i++)
            found = ChildList[i].GetInChildren<T>(hidden);
        return found;
    }

    /// <summary>All components of the class on the object and below it, depth first.</summary>
    public T[] GetAll<T>(bool hidden = false)
    {
        var found = new List<T>();
        Collect(found, hidden);
        return found.ToArray();
    }

    /// <summary>The first object of that whole name: shown ones first, kept ones before those of the scenes.</summary>
    public static SceneObject Find(string name) =>
        Search(name, static (item, wanted) => item.Name == wanted ? item : null)!;

    /// <summary>The first object whose path is, or ends with, the given one.</summary>
    internal static SceneObject? FindAt(string path) =>
        Search(path, static (item, wanted) => item.IsAt(wanted) ? item : null);

    /// <summary>The first component of that class, in the same order.</summary>
    public static T Find<T>() => Search<object?, T>(null, static (item, _) => item.Get<T>())!;

    /// <summary>The same by type; of one scene only when it is given.</summary>
    internal static Component? Find(Type type, Scene? scene) =>
        Search(type, static (item, wanted) => item.Get(wanted), scene);

    static TFound? Search<TWanted, TFound>(TWanted wanted, Func<SceneObject, TWanted, TFound?> test, Scene? only = null)
    {
        foreach (bool shown in (ReadOnlySpan<bool>)[true, false])
        {
            foreach (var scene in Scenes.Loaded)
            {
                if (only != null && scene != only)
                    continue;
                foreach (var root in scene.RootList)
                {
                    var found = root.Search(wanted, test, shown);
                    if (found is not null)
                        return found;
                }
            }
        }
        return default;
    }

    TFound? Search<TWanted, TFound>(TWanted wanted, Func<SceneObject, TWanted, TFound?> test, bool shown)
    {
        if (shown && !Shown)
            return default;
        var found = test(this, wanted);
        for (int i = 0; found is null && i < ChildCount; i++)
            found = ChildList[i].Search(wanted, test, shown);
        return found;
    }

    void Collect<T>(List<T> found, bool hidden)
    {
        if (!hidden && !Shown)
            return;
        foreach (var component in Components)
        {
            if (component is T match)
                found.Add(match);
        }
        foreach (var child in ChildList)
            child.Collect(found, hidden);
    }
}
