namespace Platform;

/// <summary>The loaded scenes. A load happens at the end of the frame that asks for it.</summary>
public static class Scenes
{
    static readonly List<Scene> Additions = [];
    static Scene? next;

    /// <summary>The name of the scene that new objects belong to.</summary>
    public static string Active => Current.Name;

    /// <summary>Objects that survive every load.</summary>
    internal static Scene Kept { get; private set; } = new("");

    internal static Scene Current { get; private set; } = new("");

    /// <summary>All scenes in the order of their loads, the kept objects first.</summary>
    internal static List<Scene> Loaded { get; } = [Kept, Current];

    public static bool Exists(string name) => SceneFile.Exists(name);

    /// <summary>Replaces everything but the kept objects. An unknown name changes nothing and gives null.</summary>
    public static Scene? Load(string name)
    {
        if (!Known(name))
            return null;
        Drop(next);
        next = new Scene(name);
        return next;
    }

    public static Scene? LoadAdditive(string name)
    {
        if (!Known(name))
            return null;
        var scene = new Scene(name);
        Additions.Add(scene);
        return scene;
    }

    public static Scene? Get(string name)
    {
        foreach (var scene in Loaded)
        {
            if (scene != Kept && scene.Name == name)
                return scene;
        }
        return null;
    }

    /// <summary>The requested load, or else one waiting additive load.</summary>
    internal static void RunLoads()
    {
        if (next != null)
        {
            var scene = next;
            next = null;
            Additions.ForEach(Drop);
            Additions.Clear();
            EndAll(false);
            Current = scene;
            Loaded.Add(scene);
            Fill(scene);
        }
        else if (Additions.Count > 0)
        {
            var scene = Additions[0];
            Additions.RemoveAt(0);
            Loaded.Add(scene);
            Fill(scene);
        }
    }

    /// <summary>Ends the objects of all scenes; the kept ones too when the program quits.</summary>
    internal static void EndAll(bool keptToo)
    {
        for (int i = Loaded.Count - 1; i >= 0; i--)
        {
            if (Loaded[i] != Kept)
                EndRoots(Loaded[i]);
        }
        World.RunEnds();
        // The hooks may have made new objects.
        EndRoots(Current);
        World.RunEnds();
        Loaded.RemoveAll(static scene => scene != Kept);
        if (keptToo)
        {
            EndRoots(Kept);
            World.RunEnds();
        }
    }

    internal static void Reset()
    {
        next = null;
        Additions.Clear();
        Kept = new Scene("");
        Current = new Scene("");
        Loaded.Clear();
        Loaded.Add(Kept);
        Loaded.Add(Current);
    }

    /// <summary>Nobody may wait forever for a scene that another load has overtaken.</summary>
    static void Drop(Scene? scene)
    {
        if (scene != null)
            scene.Done = true;
    }

    static void EndRoots(Scene scene)
    {
        foreach (var root in scene.Roots)
            root.End();
    }

    static void Fill(Scene scene)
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

    static bool Known(string name)
    {
        if (Exists(name))
            return true;
        Log.Error($"There is no scene \"{name}\".");
        return false;
    }
}
