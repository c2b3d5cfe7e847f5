namespace Platform;

/// <summary>Loads scenes. A requested scene is loaded at the end of the frame, not immediately.</summary>
public static class Scenes
{
    static readonly List<Scene> PendingAdditiveScenes = [];
    static Scene? pendingLoad;

    /// <summary>Name of the active scene, which new objects are added to.</summary>
    public static string Active => Current.Name;

    /// <summary>Contains the objects that survive when other scenes are loaded.</summary>
    internal static Scene Persistent { get; private set; } = new("");

    internal static Scene Current { get; private set; } = new("");

    /// <summary>All scenes in loading order, starting with the persistent one.</summary>
    internal static List<Scene> Loaded { get; } = [Persistent, Current];

    public static bool Exists(string name) => SceneFile.Exists(name);

    /// <summary>
    /// Loads a scene and removes all others, but keeps persistent objects. Returns null and logs an error if the scene
    /// doesn't exist.
    /// </summary>
    public static Scene? Load(string name)
    {
        if (!CheckExists(name))
            return null;
        CancelLoad(pendingLoad);
        pendingLoad = new Scene(name);
        return pendingLoad;
    }

    /// <summary>
    /// Loads a scene without removing the others. Returns null and logs an error if it doesn't exist.
    /// </summary>
    public static Scene? LoadAdditive(string name)
    {
        if (!CheckExists(name))
            return null;
        var scene = new Scene(name);
        PendingAdditiveScenes.Add(scene);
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

    /// <summary>
    /// Loads the scene requested with <see cref="Load"/>. If there is none, loads the next additive scene.
    /// </summary>
    internal static void LoadPendingScene()
    {
        if (pendingLoad != null)
        {
            var scene = pendingLoad;
            pendingLoad = null;
            ReplaceScenes(scene);
        }
        else if (PendingAdditiveScenes.Count > 0)
        {
            var scene = PendingAdditiveScenes[0];
            PendingAdditiveScenes.RemoveAt(0);

            Loaded.Add(scene);
            BuildObjects(scene);
        }
    }

    /// <summary>
    /// Destroys all objects. Keeps persistent ones unless <paramref name="includePersistent"/> is true.
    /// </summary>
    internal static void EndAll(bool includePersistent)
    {
        for (int i = Loaded.Count - 1; i >= 0; i--)
        {
            if (Loaded[i] != Persistent)
                DestroyRoots(Loaded[i]);
        }

        World.DestroyEndedObjects();
        DestroyObjectsCreatedDuringRemoval();
        Loaded.RemoveAll(static scene => scene != Persistent);

        if (includePersistent)
        {
            DestroyRoots(Persistent);
            World.DestroyEndedObjects();
        }
    }

    /// <summary>
    /// Destroys objects that OnDisable and OnEnd hooks have created while the scene was being removed.
    /// </summary>
    static void DestroyObjectsCreatedDuringRemoval()
    {
        DestroyRoots(Current);
        World.DestroyEndedObjects();
    }

    internal static void Reset()
    {
        pendingLoad = null;
        PendingAdditiveScenes.Clear();
        Persistent = new Scene("");
        Current = new Scene("");
        Loaded.Clear();
        Loaded.Add(Persistent);
        Loaded.Add(Current);
    }

    static void ReplaceScenes(Scene scene)
    {
        PendingAdditiveScenes.ForEach(CancelLoad);
        PendingAdditiveScenes.Clear();
        EndAll(includePersistent: false);

        Current = scene;
        Loaded.Add(scene);
        BuildObjects(scene);
    }

    /// <summary>Marks the scene as done, so that routines waiting for it continue.</summary>
    static void CancelLoad(Scene? scene)
    {
        if (scene != null)
            scene.Done = true;
    }

    static void DestroyRoots(Scene scene)
    {
        foreach (var root in scene.Roots)
            root.End();
    }

    static void BuildObjects(Scene scene)
    {
        try
        {
            World.Activate(SceneFile.Build(scene));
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
        Log.Error($"Scene \"{name}\" not found.");
        return false;
    }
}
