namespace Platform;

/// <summary>Loads assets by their path without extension and caches them. Used by resources and bundles.</summary>
sealed class AssetSet
{
    /// <summary>File names by asset path. Files that differ only in their extension have the same path.</summary>
    readonly Dictionary<string, List<string>> fileNamesByPath = [];
    readonly Dictionary<(string Path, Type Kind), object> loadedAssets = [];
    readonly HashSet<string> corruptedFiles = [];
    readonly Func<string, byte[]> read;

    internal AssetSet(IEnumerable<string> names, Func<string, byte[]> read)
    {
        this.read = read;
        foreach (string name in names.Order(StringComparer.Ordinal))
        {
            string path = GetAssetPath(name);
            if (!fileNamesByPath.TryGetValue(path, out var samePath))
            {
                samePath = [];
                fileNamesByPath[path] = samePath;
            }

            samePath.Add(name);
        }

        Paths = fileNamesByPath.Keys.Order(StringComparer.Ordinal).ToArray();
    }

    internal string[] Paths { get; }

    /// <summary>Returns null if there is no such asset.</summary>
    internal T Load<T>(string path)
    {
        if (path == null || !fileNamesByPath.TryGetValue(path, out var candidates))
            return default!;
        if (loadedAssets.TryGetValue((path, typeof(T)), out var asset))
            return (T)asset;

        foreach (string name in candidates)
        {
            if (Open(name, typeof(T)) is { } opened)
            {
                loadedAssets[(path, typeof(T))] = opened;
                return (T)opened;
            }
        }

        return default!;
    }

    /// <summary>Removes assets from the cache if nothing else refers to them.</summary>
    internal void Collect()
    {
        var weak = loadedAssets.Select(static entry => (entry.Key, Asset: new WeakReference(entry.Value))).ToArray();
        loadedAssets.Clear();

        // Textures leave large gaps in the heap. Only this mode returns that memory to the system.
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive);

        foreach (var (key, reference) in weak)
        {
            if (reference.Target is { } asset)
                loadedAssets[key] = asset;
        }
    }

    /// <summary>Removes all assets of one type from the cache, so that they are reloaded on next use.</summary>
    internal void Unload(Type type)
    {
        foreach (var key in loadedAssets.Keys.Where(key => key.Kind == type).ToArray())
            loadedAssets.Remove(key);
    }

    /// <summary>Frees all loaded assets, even if something still refers to them.</summary>
    internal void FreeAll()
    {
        foreach (object asset in loadedAssets.Values)
        {
            (asset as Texture)?.Free();
            (asset as Atlas)?.Texture.Free();
            (asset as AudioClip)?.Free();
        }

        loadedAssets.Clear();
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
            // Treat an unreadable file as missing. Log the error only once.
            if (corruptedFiles.Add(name))
                Log.Line($"{name} is corrupted: {e.Message}");
        }

        return null;
    }
}
