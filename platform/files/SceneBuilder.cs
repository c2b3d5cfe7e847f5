using System.Reflection;

namespace Platform;

/// <summary>
/// Builds the objects of a scene file. Creates all objects before setting any fields, because fields can refer to them.
/// </summary>
sealed class SceneBuilder(SceneBlueprint file)
{
    readonly List<(Component Component, ComponentBlueprint Blueprint)> pendingComponents = [];
    readonly Dictionary<string, List<SceneObject>> ownObjects = [];
    readonly Dictionary<string, List<SceneObject>> templateObjects = [];

    /// <summary>
    /// Errors found while building. Those found while reading are in <see cref="SceneBlueprint.Problems"/>.
    /// </summary>
    internal List<string> Problems { get; } = [];

    /// <summary>Messages about assets that don't exist. They are logged, but aren't errors.</summary>
    internal List<string> MissingAssets { get; } = [];

    internal SceneObject[] Build()
    {
        var roots = file.Roots.Select(Create).ToArray();
        foreach (var (component, blueprint) in pendingComponents)
            ApplySettings(component, blueprint.Settings, component.Self);
        return roots;
    }

    /// <summary>
    /// Finds errors that <see cref="Build"/> doesn't detect: invalid keyframes in clips and unknown sprite names.
    /// </summary>
    internal void CheckComponents()
    {
        foreach (var (component, blueprint) in pendingComponents)
        {
            int line = blueprint.Line;
            if (component is AnimPlayer player)
            {
                foreach (string problem in player.FindProblems())
                    AddProblem(line, problem);
            }
            else if (component is Sprite { Atlas: { } atlas, SpriteName: { Length: > 0 } name } && atlas.Find(name) == null)
            {
                AddProblem(line, $"Unknown sprite \"{name}\".");
            }
        }
    }

    internal object CreateRecord(Type type, List<MemberAssignment> settings, SceneObject owner)
    {
        object record = Activator.CreateInstance(type)!;
        ApplySettings(record, settings, owner);
        return record;
    }

    internal static object? LoadAsset(Type type, string path)
    {
        if (type == typeof(Texture))
            return Resources.Load<Texture>(path);
        if (type == typeof(Atlas))
            return Resources.Load<Atlas>(path);
        if (type == typeof(AudioClip))
            return Resources.Load<AudioClip>(path);
        return Resources.Load<TextAsset>(path);
    }

    internal object? FindAsset(Type type, string path, int line)
    {
        object? asset = LoadAsset(type, path);
        if (asset == null && path.Length > 0)
            MissingAssets.Add($"{file.Name}({line}): {type.Name} \"{path}\" not found.");
        return asset;
    }

    /// <summary>
    /// Resolves a reference in a scene file to an object or one of its components. The reference can be a path relative
    /// to the owner, such as "." or "../Name", the name of any object in the file, or "@path" for a template. If a name
    /// isn't unique, it must include the parent, as in "Parent/Name".
    /// </summary>
    internal object? FindObject(Type type, string text, SceneObject owner)
    {
        if (text.Length == 0)
            return null;

        var found = Find(text, owner) ?? throw new FormatException($"Object \"{text}\" not found.");
        if (type == typeof(SceneObject))
            return found;
        return found.Get(type) ?? throw new FormatException($"\"{text}\" has no {type.Name}.");
    }

    SceneObject? Find(string text, SceneObject owner)
    {
        if (text[0] == '@')
            return Resources.Load<SceneObject>(text[1..]);
        return FindByRelativePath(text, owner) ?? FindByName(text);
    }

    static SceneObject? FindByRelativePath(string path, SceneObject owner)
    {
        if (path == ".")
            return owner;
        if (path == "..")
            return owner.Parent;
        if (path.StartsWith("../", StringComparison.Ordinal))
            return owner.Parent is null ? null : FindByRelativePath(path[3..], owner.Parent);
        return owner.FindChild(path);
    }

    /// <summary>Finds an object by its name or the end of its path. Looks inside templates last.</summary>
    SceneObject? FindByName(string path) => FindUnique(ownObjects, path) ?? FindUnique(templateObjects, path);

    static SceneObject? FindUnique(Dictionary<string, List<SceneObject>> objectsByName, string path)
    {
        string name = path[(path.LastIndexOf('/') + 1)..];
        if (!objectsByName.TryGetValue(name, out var candidates))
            return null;

        var matches = candidates.FindAll(o => o.MatchesPath(path));
        if (matches.Count > 1)
            throw new FormatException($"There are {matches.Count} objects named \"{path}\". Use a longer path.");
        return matches.FirstOrDefault();
    }

    static void Register(Dictionary<string, List<SceneObject>> objectsByName, SceneObject added)
    {
        if (!objectsByName.TryGetValue(added.Name, out var sameName))
        {
            sameName = [];
            objectsByName[added.Name] = sameName;
        }

        sameName.Add(added);
    }

    SceneObject Create(ObjectBlueprint blueprint)
    {
        var created = blueprint.Template == null ? SceneObject.CreateDetached(blueprint.Name ?? "") : CreateCopy(blueprint);
        ApplyBlueprint(created, blueprint);
        Register(ownObjects, created);
        return created;
    }

    SceneObject CreateCopy(ObjectBlueprint blueprint)
    {
        var template = Resources.Load<SceneObject>(blueprint.Template!);
        if (template == null)
        {
            AddProblem(blueprint.Line, $"Template \"{blueprint.Template}\" not found.");
            return SceneObject.CreateDetached(blueprint.Name ?? blueprint.Template!);
        }

        var copy = ObjectCopier.Copy(template);
        RegisterChildren(copy);
        return copy;
    }

    void RegisterChildren(SceneObject parent)
    {
        foreach (var child in parent.ChildList)
        {
            Register(templateObjects, child);
            RegisterChildren(child);
        }
    }

    void ApplyBlueprint(SceneObject target, ObjectBlueprint blueprint)
    {
        target.Name = blueprint.Name ?? target.Name;
        target.Tag = blueprint.Tag ?? target.Tag;
        target.Position = blueprint.Position ?? target.Position;
        target.Angles = blueprint.Angles ?? target.Angles;
        target.Scale = blueprint.Scale ?? target.Scale;

        if (blueprint.Layer != null)
            target.Layer = blueprint.Layer;
        if (blueprint.Active != null)
            target.SetInitialActive(blueprint.Active.Value);

        AddComponents(target, blueprint);

        foreach (var child in blueprint.Children)
        {
            if (child.ExistingChildPath == null)
                target.AddChildWhileDetached(Create(child));
            else if (target.FindChild(child.ExistingChildPath) is { } existing)
                ApplyBlueprint(existing, child);
            else
                AddProblem(child.Line, $"\"{target.Name}\" has no \"{child.ExistingChildPath}\".");
        }
    }

    void AddComponents(SceneObject target, ObjectBlueprint blueprint)
    {
        foreach (var componentBlueprint in blueprint.Components)
        {
            try
            {
                var component = FindOrAdd(target, componentBlueprint.Type);
                pendingComponents.Add((component, componentBlueprint));
            }
            catch (TargetInvocationException e)
            {
                AddProblem(componentBlueprint.Line, $"Could not create {componentBlueprint.Type.Name}: {e.InnerException}");
            }
        }
    }

    static Component FindOrAdd(SceneObject target, Type type)
    {
        var component = target.Components.Find(c => c.GetType() == type);
        if (component is null)
        {
            component = (Component)Activator.CreateInstance(type)!;
            target.Attach(component);
        }

        return component;
    }

    void ApplySettings(object target, List<MemberAssignment> settings, SceneObject owner)
    {
        foreach (var setting in settings)
        {
            try
            {
                object? value = setting.CreateValue(this, owner);
                if (value is EventCall[] calls)
                    BindEvent(target, setting.Member, calls);
                else
                    setting.Member.Set(target, value);
            }
            catch (Exception e)
            {
                AddProblem(setting.Line, e is FormatException ? e.Message : $"{setting.Member.Name}: {e}");
            }
        }
    }

    static void BindEvent(object target, Member member, EventCall[] calls)
    {
        var boundEvent = (Event?)member.Get(target);
        if (boundEvent == null)
        {
            boundEvent = new Event();
            member.Set(target, boundEvent);
        }

        boundEvent.BoundCalls = calls;
    }

    void AddProblem(int line, string text) => Problems.Add($"{file.Name}({line}): {text}");
}
