namespace Platform;

/// <summary>Finds objects and components by name, path and class.</summary>
public sealed partial class SceneObject
{
    /// <summary>Whether the object's path is, or ends with, the given one.</summary>
    internal bool MatchesPath(string path)
    {
        if (!path.EndsWith(Name, StringComparison.Ordinal))
            return false;
        int parentLength = path.Length - Name.Length;
        return parentLength == 0 || (parentLength > 1 && path[parentLength - 1] == '/' && Parent is not null && Parent.MatchesPath(path[..(parentLength - 1)]));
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
        if (!hidden && !IsShown)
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
        CollectComponents(found, hidden);
        return found.ToArray();
    }

    /// <summary>The first object of that whole name: shown ones first, kept ones before those of the scenes.</summary>
    public static SceneObject Find(string name) =>
        Search(name, static (item, key) => item.Name == key ? item : null)!;

    /// <summary>The first object whose path is, or ends with, the given one.</summary>
    internal static SceneObject? FindByPath(string path) =>
        Search(path, static (item, key) => item.MatchesPath(key) ? item : null);

    /// <summary>The first component of that class, in the same order.</summary>
    public static T Find<T>() => Search<object?, T>(null, static (item, _) => item.Get<T>())!;

    /// <summary>The same by type; of one scene only when it is given.</summary>
    internal static Component? Find(Type type, Scene? scene) =>
        Search(type, static (item, key) => item.Get(key), scene);

    static TResult? Search<TKey, TResult>(TKey key, Func<SceneObject, TKey, TResult?> match, Scene? onlyScene = null)
    {
        foreach (bool onlyShown in (ReadOnlySpan<bool>)[true, false])
        {
            foreach (var scene in Scenes.Loaded)
            {
                if (onlyScene != null && scene != onlyScene)
                    continue;
                foreach (var root in scene.RootList)
                {
                    var found = root.Search(key, match, onlyShown);
                    if (found is not null)
                        return found;
                }
            }
        }
        return default;
    }

    TResult? Search<TKey, TResult>(TKey key, Func<SceneObject, TKey, TResult?> match, bool onlyShown)
    {
        if (onlyShown && !IsShown)
            return default;
        var found = match(this, key);
        for (int i = 0; found is null && i < ChildCount; i++)
            found = ChildList[i].Search(key, match, onlyShown);
        return found;
    }

    void CollectComponents<T>(List<T> found, bool hidden)
    {
        if (!hidden && !IsShown)
            return;
        foreach (var component in Components)
        {
            if (component is T match)
                found.Add(match);
        }
        foreach (var child in ChildList)
            child.CollectComponents(found, hidden);
    }
}
