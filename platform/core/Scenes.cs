namespace Platform;

/// <summary>The loaded scenes. A load happens at the end of the frame that asks for it.</summary>
public static class Scenes
{
    static readonly List<Scene> PendingAdditive = [];
    static Scene? pendingLoad;

    /// <summary>The name of the scene that new objects belong to.</summary>
    public static string Active => Current.Name;

    /// <summary>Objects that survive every load.</summary>
    internal static Scene Persistent { get; private set; } = new("");

    internal static Scene Current { get; private set; } = new("");

    /// <summary>All scenes in the order of their loads, the kept objects first.</summary>
    internal static List<Scene> Loaded { get; } = [Persistent, Current];

    public static bool Exists(string name) => SceneFile.Exists(name);

    /// <summary>Replaces everything but the kept objects. An unknown name changes nothing and gives null.</summary>
    public static Scene? Load(string name)
    {
        if (!CheckExists(name))
            return null;
        CancelLoad(pendingLoad);
        pendingLoad = new Scene(name);
        return pendingLoad;
    }

    public static Scene? LoadAdditive(string name)
    {
        if (!CheckExists(name))
            return null;
        var scene = new Scene(name);
        PendingAdditive.Add(scene);
        return scene;
    }

    public static Scene? Get(string name)
    {
        foreach (var scene in Loaded)
        {
            if (scene != Persistent && scene.Name == name)
                return scene;
        }
        return null;
    }

    /// <summary>The requested load, or else one waiting additive load.</summary>
    internal static void RunPendingLoads()
    {
        if (pendingLoad != null)
        {
            var scene = pendingLoad;
            pendingLoad = null;
            PendingAdditive.ForEach(CancelLoad);
            PendingAdditive.Clear();
            EndAll(false);
            Current = scene;
            Loaded.Add(scene);
            BuildObjects(scene);
        }
        else if (PendingAdditive.Count > 0)
        {
            var scene = PendingAdditive[0];
            PendingAdditive.RemoveAt(0);
            Loaded.Add(scene);
            BuildObjects(scene);
        }
    }

    /// <summary>Ends the objects of all scenes; the kept ones too when the program quits.</summary>
    internal static void EndAll(bool includePersistent)
    {
        for (int i = Loaded.Count - 1; i >= 0; i--)
        {
            if (Loaded[i] != Persistent)
                EndRoots(Loaded[i]);
        }
        World.RunEnds();
        // The hooks may have made new objects.
        EndRoots(Current);
        World.RunEnds();
        Loaded.RemoveAll(static scene => scene != Persistent);
        if (includePersistent)
        {
            EndRoots(Persistent);
            World.RunEnds();
        }
    }

    internal static void Reset()
    {
        pendingLoad = null;
        PendingAdditive.Clear();
        Persistent = new Scene("");
        Current = new Scene("");
        Loaded.Clear();
        Loaded.Add(Persistent);
        Loaded.Add(Current);
    }

    /// <summary>Nobody may wait forever for a scene that another load has overtaken.</summary>
    static void CancelLoad(Scene? scene)
    {
        if (scene != null)
            scene.Done = true;
    }

    static void EndRoots(Scene scene)
    {
        foreach (var root in scene.Roots)
            root.End();
    }

    static void BuildObjects(Scene scene)
    {
        try
        {
            World.Wake(SceneFile.Build(scene));
        }
        catch (Exception e)
        {
            Log.Error($"{scene.Name}: {e}");
        }
        scene.Done = true;
    }

    static bool CheckExists(string name)
    {
        if (Exists(name))
            return true;
        Log.Error($"There is no scene \"{name}\".");
        return false;
    }
}
