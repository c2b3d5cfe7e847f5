namespace Platform;

/// <summary>Loads assets by their path without extension and caches them. Used by resources and bundles.</summary>
sealed class AssetSet
{
    /// <summary>The file names for each path. Files that differ only in their extension have the same path.</summary>
    readonly Dictionary<string, List<string>> files = [];
    readonly Dictionary<(string Path, Type Kind), object> loaded = [];
    readonly HashSet<string> corruptedFiles = [];
    readonly Func<string, byte[]> read;

    internal AssetSet(IEnumerable<string> names, Func<string, byte[]> read)
    {
        this.read = read;
        foreach (string name in names.Order(StringComparer.Ordinal))
        {
            string path = GetAssetPath(name);
            if (!files.TryGetValue(path, out var samePath))
            {
                samePath = [];
                files[path] = samePath;
            }
            samePath.Add(name);
        }
        Paths = files.Keys.Order(StringComparer.Ordinal).ToArray();
    }

    internal string[] Paths { get; }

    /// <summary>Returns null if there is no such asset.</summary>
    internal T Load<T>(string path)
    {
        if (path == null || !files.TryGetValue(path, out var candidates))
            return default!;
        if (loaded.TryGetValue((path, typeof(T)), out var asset))
            return (T)asset;
        asset = candidates.Select(name => Open(name, typeof(T))).FirstOrDefault(static found => found != null);
        if (asset == null)
            return default!;
        loaded[(path, typeof(T))] = asset;
        return (T)asset;
    }

    /// <summary>Removes assets from the cache that nothing else refers to.</summary>
    internal void Collect()
    {
        var weak = loaded.Select(static entry => (entry.Key, Asset: new WeakReference(entry.Value))).ToArray();
        loaded.Clear();
        // Textures leave large gaps in the heap. Only this mode returns that memory to the system.
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive);
        foreach (var (key, reference) in weak)
        {
            if (reference.Target is { } asset)
                loaded[key] = asset;
        }
    }

    /// <summary>Removes all assets of one type from the cache, so that they are loaded again.</summary>
    internal void Unload(Type type)
    {
        foreach (var key in loaded.Keys)
        {
            if (key.Kind == type)
                loaded.Remove(key);
        }
    }

    /// <summary>Frees all loaded assets, even if something still refers to them.</summary>
    internal void FreeAll()
    {
        foreach (object asset in loaded.Values)
        {
            (asset as Texture)?.Free();
            (asset as Atlas)?.Texture.Free();
            (asset as AudioClip)?.Free();
        }
        loaded.Clear();
    }

    static string GetAssetPath(string name)
    {
        int nameStart = name.LastIndexOf('/') + 1;
        int dot = name.IndexOf('.', nameStart);
        string path = dot < 0 ? name : name[..dot];
        return path.EndsWith("@2x", StringComparison.Ordinal) ? path[..^3] : path;
    }

    object? Open(string name, Type type)
    {
        string extension = Path.GetExtension(name);
        bool isAtlas = name.EndsWith(".atlas.xml", StringComparison.Ordinal);
        try
        {
            if (type == typeof(TextAsset))
                return new TextAsset(read(name));
            if (type == typeof(Texture) && extension == ".png")
                return Texture.FromContent(name, read(name));
            if (type == typeof(AudioClip) && extension is ".ogg" or ".wav")
                return AudioClip.Open(name, read(name));
            if (type == typeof(Atlas) && isAtlas)
            {
                string folder = name[..(name.LastIndexOf('/') + 1)];
                return Atlas.Read(read(name), file => Texture.FromContent(folder + file, read(folder + file)));
            }
            if (type == typeof(SceneObject) && extension == ".xml" && !isAtlas)
                return SceneFile.BuildTemplate(name, read(name));
        }
        catch (Exception e)
        {
            // Treat a file that can't be read as missing. Log the error only once.
            if (corruptedFiles.Add(name))
                Log.Line($"{name} is corrupted: {e.Message}");
        }
        return null;
    }
}
