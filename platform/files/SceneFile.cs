namespace Platform;

/// <summary>Builds scenes and templates from their files.</summary>
static class SceneFile
{
    static readonly Dictionary<string, (DateTime Written, SceneBlueprint Blueprint)> Blueprints = [];
    static readonly HashSet<string> TemplatesInProgress = [];

    internal static bool Exists(string name) => ContentFolder.Find($"Scenes/{name}.xml") != null;

    /// <summary>
    /// Builds the objects of a scene file and returns the roots. Adds them to the scene, or to the persistent scene if
    /// the file says so, but doesn't show them yet.
    /// </summary>
    internal static SceneObject[] Build(Scene scene)
    {
        var blueprint = GetBlueprint(scene.Name);
        var builder = new SceneBuilder(blueprint);
        var roots = builder.Build();

        for (int i = 0; i < roots.Length; i++)
            roots[i].AddToSceneWithoutActivating(blueprint.Roots[i].Keep ? Scenes.Persistent : scene);
        LogProblems(blueprint, builder);
        return roots;
    }

    /// <summary>
    /// Builds a template. Its objects don't belong to any scene. Returns null if the template is empty or contains
    /// itself.
    /// </summary>
    internal static SceneObject? BuildTemplate(string name, byte[] file)
    {
        if (!TemplatesInProgress.Add(name))
        {
            Log.Error($"The template {name} contains itself.");
            return null;
        }

        try
        {
            var blueprint = SceneBlueprint.Read(name, file);
            var builder = new SceneBuilder(blueprint);
            var root = builder.Build().FirstOrDefault();

            LogProblems(blueprint, builder);
            return root;
        }
        finally
        {
            TemplatesInProgress.Remove(name);
        }
    }

    /// <summary>
    /// Returns the parsed scene file. Reads it again if it has been edited while the game is running.
    /// </summary>
    static SceneBlueprint GetBlueprint(string name)
    {
        string path = ContentFolder.Find($"Scenes/{name}.xml")!;
        var written = File.GetLastWriteTimeUtc(path);

        if (!Blueprints.TryGetValue(path, out var cached) || cached.Written != written)
        {
            cached = (written, SceneBlueprint.Read($"{name}.xml", File.ReadAllBytes(path)));
            Blueprints[path] = cached;
        }

        return cached.Blueprint;
    }

    static void LogProblems(SceneBlueprint blueprint, SceneBuilder builder)
    {
        foreach (string text in blueprint.Problems.Concat(builder.Problems))
            Log.Error(text);
        foreach (string text in builder.MissingAssets)
            Log.Line(text);
    }
}
