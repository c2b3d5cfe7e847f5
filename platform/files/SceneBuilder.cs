using System.Reflection;

namespace Platform;

/// <summary>Builds the objects of one file: first all objects and components, then their fields.</summary>
sealed class SceneBuilder(FilePlan file)
{
    readonly List<(Component Component, ComponentPlan Plan)> toFill = [];
    readonly Dictionary<string, List<SceneObject>> written = [];
    readonly Dictionary<string, List<SceneObject>> copied = [];

    /// <summary>What did not fit while building; the file's own mistakes are in its plan.</summary>
    internal List<string> Problems { get; } = [];

    /// <summary>Content that is not there: the game goes on without it.</summary>
    internal List<string> Missing { get; } = [];

    internal SceneObject[] Build()
    {
        var roots = file.Roots.Select(Create).ToArray();
        foreach (var (component, plan) in toFill)
        {
            Fill(component, plan.Settings, component.Self);
        }
        return roots;
    }

    /// <summary>Looks closer than a load does: at the keys of clips and the names of sprites.</summary>
    internal void Check()
    {
        foreach (var (component, plan) in toFill)
        {
            int line = plan.Line;
            if (component is AnimPlayer player)
            {
                foreach (string problem in player.Check())
                    AddProblem(line, problem);
            }
            else if (component is Sprite { Atlas: { } atlas, SpriteName: { Length: > 0 } name } && atlas.Find(name) == null)
            {
                AddProblem(line, $"The atlas has no sprite \"{name}\".");
            }
        }
    }

    internal object MakeRecord(Type type, List<Setting> settings, SceneObject own)
    {
        object record = Activator.CreateInstance(type)!;
        Fill(record, settings, own);
        return record;
    }

    internal static object? Load(Type type, string path) =>
        type == typeof(Texture) ? Resources.Load<Texture>(path)
        : type == typeof(Atlas) ? Resources.Load<Atlas>(path)
        : type == typeof(AudioClip) ? Resources.Load<AudioClip>(path)
        : Resources.Load<TextAsset>(path);

    internal object? FindAsset(Type type, string path, int line)
    {
        object? asset = Load(type, path);
        if (asset == null && path.Length > 0)
            Missing.Add($"{file.Name}({line}): There is no {type.Name} \"{path}\".");
        return asset;
    }

    /// <summary>
    /// The object that a text refers to, or its component: "." itself, ".." its parent, a child, a name or path end
    /// that is unique in the file, or "@path" for a stored template.
    /// </summary>
    internal object? FindObject(Type type, string text, SceneObject own)
    {
        if (text.Length == 0)
            return null;
        var found = text[0] == '@' ? Resources.Load<SceneObject>(text[1..]) : FindNear(text, own) ?? FindNamed(text);
        if (found is null)
            throw new FormatException($"There is no object \"{text}\".");
        return type == typeof(SceneObject) ? found
            : found.Get(type) ?? throw new FormatException($"\"{text}\" has no {type.Name}.");
    }

    static SceneObject? FindNear(string text, SceneObject own)
    {
        var at = own;
        string rest = text;
        while (at is not null && (rest == "." || rest == ".." || rest.StartsWith("../", StringComparison.Ordinal)))
        {
            at = rest == "." ? at : at.Parent;
            rest = rest.Length > 3 ? rest[3..] : "";
        }
        return rest.Length == 0 ? at : at?.FindChild(rest);
    }

    /// <summary>What the file itself names comes before what its templates hold.</summary>
    SceneObject? FindNamed(string path)
    {
        string name = path[(path.LastIndexOf('/') + 1)..];
        foreach (var names in (ReadOnlySpan<Dictionary<string, List<SceneObject>>>)[written, copied])
        {
            var fits = names.GetValueOrDefault(name)?.FindAll(o => o.IsAt(path)) ?? [];
            if (fits.Count > 0)
                return fits.Count == 1 ? fits[0] : throw new FormatException($"There are {fits.Count} objects \"{path}\".");
        }
        return null;
    }

    static void Remember(Dictionary<string, List<SceneObject>> names, SceneObject item)
    {
        if (!names.TryGetValue(item.Name, out var same))
            names[item.Name] = same = [];
        same.Add(item);
    }

    SceneObject Create(ObjectPlan plan)
    {
        var item = plan.Template == null ? SceneObject.Build(plan.Name ?? "") : CreateCopy(plan);
        Arrange(item, plan);
        Remember(written, item);
        return item;
    }

    SceneObject CreateCopy(ObjectPlan plan)
    {
        var template = Resources.Load<SceneObject>(plan.Template!);
        if (template == null)
        {
            AddProblem(plan.Line, $"There is no template \"{plan.Template}\".");
            return SceneObject.Build(plan.Name ?? plan.Template!);
        }
        var copy = ObjectCopy.Of(template);
        RememberBelow(copy);
        return copy;
    }

    void RememberBelow(SceneObject top)
    {
        foreach (var child in top.ChildList)
        {
            Remember(copied, child);
            RememberBelow(child);
        }
    }

    void Arrange(SceneObject item, ObjectPlan plan)
    {
        item.Name = plan.Name ?? item.Name;
        item.Tag = plan.Tag ?? item.Tag;
        item.Position = plan.Position ?? item.Position;
        item.Angles = plan.Angles ?? item.Angles;
        item.Scale = plan.Scale ?? item.Scale;
        if (plan.Layer != null)
            item.Layer = plan.Layer;
        if (plan.Active != null)
            item.SetBuiltActive(plan.Active.Value);
        foreach (var component in plan.Components)
        {
            try
            {
                toFill.Add((FindOrAdd(item, component.Type), component));
            }
            catch (TargetInvocationException e)
            {
                AddProblem(component.Line, $"{component.Type.Name} can't be made: {e.InnerException}");
            }
        }
        foreach (var child in plan.Children)
        {
            if (child.At == null)
                item.AppendBuilt(Create(child));
            else if (item.FindChild(child.At) is { } part)
                Arrange(part, child);
            else
                AddProblem(child.Line, $"\"{item.Name}\" has no \"{child.At}\".");
        }
    }

    static Component FindOrAdd(SceneObject item, Type type)
    {
        var component = item.Components.Find(c => c.GetType() == type);
        if (component is null)
        {
            component = (Component)Activator.CreateInstance(type)!;
            item.Attach(component);
        }
        return component;
    }

    void Fill(object target, List<Setting> settings, SceneObject own)
    {
        foreach (var setting in settings)
        {
            try
            {
                object? value = setting.Make(this, own);
                if (value is EventCall[] calls)
                    SetEvent(target, setting.Member, calls);
                else
                    setting.Member.Set(target, value);
            }
            catch (Exception e)
            {
                AddProblem(setting.Line, e is FormatException ? e.Message : $"{setting.Member.Name}: {e}");
            }
        }
    }

    static void SetEvent(object target, Member member, EventCall[] calls)
    {
        var bound = (Event?)member.Get(target);
        if (bound == null)
        {
            bound = new Event();
            member.Set(target, bound);
        }
        bound.Calls = calls;
    }

    void AddProblem(int line, string text) => Problems.Add($"{file.Name}({line}): {text}");
}
