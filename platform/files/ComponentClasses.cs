using System.Reflection;

namespace Platform;

/// <summary>All component classes of the program by their names, as files write them.</summary>
static class ComponentClasses
{
    static readonly string Platform = typeof(Component).Assembly.GetName().Name!;
    static readonly Dictionary<string, Type> Known = [];
    static readonly HashSet<string> Twice = [];
    static readonly HashSet<Assembly> Seen = [];
    static readonly List<Assembly> Users = [];
    static bool complete;

    /// <summary>Null when there is no such class; throws when there are two.</summary>
    internal static Type? Find(string name)
    {
        if (!Known.ContainsKey(name))
            ReadLoaded();
        if (!Known.ContainsKey(name))
            LoadAll();
        return Twice.Contains(name)
            ? throw new FormatException($"There are two classes {name}.")
            : Known.GetValueOrDefault(name);
    }

    /// <summary>The assemblies that hold the game's own classes.</summary>
    internal static IEnumerable<Assembly> Games()
    {
        ReadLoaded();
        LoadAll();
        return Users.Where(static a => a != typeof(Component).Assembly);
    }

    static void ReadLoaded()
    {
        foreach (var assembly in AppDomain.CurrentDomain.GetAssemblies())
        {
            if (!Seen.Add(assembly) || !UsesPlatform(assembly))
                continue;
            Users.Add(assembly);
            foreach (var type in assembly.GetTypes())
            {
                if (type.IsAssignableTo(typeof(Component)) && !Known.TryAdd(type.Name, type))
                    Twice.Add(type.Name);
            }
        }
    }

    /// <summary>The game may not be loaded yet when a test asks for a scene.</summary>
    static void LoadAll()
    {
        for (int i = 0; i < Users.Count && !complete; i++)
        {
            foreach (var reference in Users[i].GetReferencedAssemblies())
            {
                if (!IsForeign(reference.Name!))
                    Assembly.Load(reference);
            }
            ReadLoaded();
        }
        complete = true;
    }

    static bool UsesPlatform(Assembly assembly) =>
        assembly == typeof(Component).Assembly
        || Array.Exists(assembly.GetReferencedAssemblies(), static r => r.Name == Platform);

    static bool IsForeign(string name) =>
        name.StartsWith("System", StringComparison.Ordinal) || name.StartsWith("Microsoft", StringComparison.Ordinal)
        || name == "netstandard" || name == "mscorlib";
}
