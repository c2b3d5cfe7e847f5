namespace Platform;

public sealed partial class SceneObject
{
    /// <summary>Returns whether the object's path ends with <paramref name="path"/>. Compares whole names.</summary>
    internal bool MatchesPath(string path)
    {
        if (path == Name)
            return true;
        int slash = path.Length - Name.Length - 1;
        bool endsWithName = slash > 0 && path[slash] == '/' && path.EndsWith(Name, StringComparison.Ordinal);
        return endsWithName && Parent is not null && Parent.MatchesPath(path[..slash]);
    }

    /// <summary>
    /// Finds a child by name, or a deeper object by a path such as "A/B". Includes hidden objects. Returns null if
    /// there is none, but isn't declared nullable, because callers usually know that the object exists.
    /// </summary>
    public SceneObject FindChild(string path)
    {
        foreach (var child in ChildList)
        {
            if (child.Name == path)
                return child;
        }

        int slash = path.IndexOf('/');
        if (slash <= 0)
            return null!;

        return FindChild(path[..slash])?.FindChild(path[(slash + 1)..])!;
    }

    /// <summary>
    /// Returns the first component of this type on the object or its descendants, depth first, or null.
    /// </summary>
    public T GetInChildren<T>(bool includeHidden = false)
    {
        if (!includeHidden && !IsShown)
            return default!;
        if (Get<T>() is { } own)
            return own;

        foreach (var child in ChildList)
        {
            if (child.GetInChildren<T>(includeHidden) is { } found)
                return found;
        }

        return default!;
    }

    /// <summary>Returns all components of this type on the object and its descendants, depth first.</summary>
    public T[] GetAll<T>(bool includeHidden = false)
    {
        var found = new List<T>();
        CollectComponents(found, includeHidden);
        return found.ToArray();
    }

    /// <summary>
    /// Finds an object by its exact name. Prefers visible objects, then persistent ones. Returns null if there is none.
    /// </summary>
    public static SceneObject Find(string name) =>
        Search(name, static (o, name) => o.Name == name ? o : null)!;

    /// <summary>Finds an object by its path or the end of its path.</summary>
    internal static SceneObject? FindByPath(string path) =>
        Search(path, static (o, path) => o.MatchesPath(path) ? o : null);

    /// <summary>
    /// Finds a component of this type. Prefers visible objects, then persistent ones. Returns null if there is none.
    /// </summary>
    public static T Find<T>() => Search<object?, T>(key: null, static (o, _) => o.Get<T>())!;

    /// <summary>Finds a component by type. Searches all scenes if <paramref name="scene"/> is null.</summary>
    internal static Component? Find(Type type, Scene? scene) =>
        Search(type, static (o, type) => o.Get(type), scene);

    /// <summary>
    /// Returns the first result of <paramref name="match"/> that isn't null. The key is passed to the function as an
    /// argument, because a lambda that captures it would allocate memory.
    /// </summary>
    internal static TResult? Search<TKey, TResult>(TKey key, Func<SceneObject, TKey, TResult?> match, Scene? onlyScene = null)
    {
        var shown = SearchScenes(key, match, onlyScene, onlyShown: true);
        return shown is not null ? shown : SearchScenes(key, match, onlyScene, onlyShown: false);
    }

    static TResult? SearchScenes<TKey, TResult>(
        TKey key, Func<SceneObject, TKey, TResult?> match, Scene? onlyScene, bool onlyShown)
    {
        foreach (var scene in Scenes.Loaded)
        {
            if (onlyScene != null && scene != onlyScene)
                continue;
            foreach (var root in scene.RootList)
            {
                var found = root.SearchTree(key, match, onlyShown);
                if (found is not null)
                    return found;
            }
        }

        return default;
    }

    TResult? SearchTree<TKey, TResult>(TKey key, Func<SceneObject, TKey, TResult?> match, bool onlyShown)
    {
        if (onlyShown && !IsShown)
            return default;
        if (match(this, key) is { } own)
            return own;

        foreach (var child in ChildList)
        {
            if (child.SearchTree(key, match, onlyShown) is { } found)
                return found;
        }

        return default;
    }

    void CollectComponents<T>(List<T> found, bool includeHidden)
    {
        if (!includeHidden && !IsShown)
            return;

        foreach (var component in Components)
        {
            if (component is T match)
                found.Add(match);
        }

        foreach (var child in ChildList)
            child.CollectComponents(found, includeHidden);
    }
}
