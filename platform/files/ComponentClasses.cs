using System.Reflection;

namespace Platform;

/// <summary>All component classes of the program by their names, as files write them.</summary>
internal static class ComponentClasses
{
    private static readonly Dictionary<string, Type> Known = [];
    private static readonly HashSet<string> Twice = [];
    private static readonly HashSet<Assembly> Seen = [];

    /// <summary>Null when there is no such class; throws when there are two.</summary>
    internal static Type? Find(string name)
    {
        if (!Known.TryGetValue(name, out var type))
        {
            foreach (var assembly in AppDomain.CurrentDomain.GetAssemblies())
            {
                Read(assembly);
            }
            type = Known.GetValueOrDefault(name);
        }
        return Twice.Contains(name) ? throw new FormatException($"There are two classes {name}.") : type;
    }

    /// <summary>The assemblies that hold the game's own classes.</summary>
    internal static IEnumerable<Assembly> Games()
    {
        Find("");
        return Seen.Where(static a => a != typeof(Component).Assembly && UsesPlatform(a));
    }

    /// <summary>Also reads what the assembly refers to: the game may not be loaded yet when a test asks for a scene.</summary>
    private static void Read(Assembly assembly)
    {
        if (!Seen.Add(assembly) || !UsesPlatform(assembly))
        {
            return;
        }
        foreach (var type in assembly.GetTypes())
        {
            if (type.IsAssignableTo(typeof(Component)) && !Known.TryAdd(type.Name, type))
            {
                Twice.Add(type.Name);
            }
        }
        foreach (var reference in assembly.GetReferencedAssemblies())
        {
            if (!IsForeign(reference.Name!))
            {
                Read(Assembly.Load(reference));
            }
        }
    }

    private static bool UsesPlatform(Assembly assembly)
    {
        string platform = typeof(Component).Assembly.GetName().Name!;
        return assembly.GetName().Name == platform
            || Array.Exists(assembly.GetReferencedAssemblies(), r => r.Name == platform);
    }

    private static bool IsForeign(string name) =>
        name.StartsWith("System", StringComparison.Ordinal) || name.StartsWith("Microsoft", StringComparison.Ordinal)
        || name == "netstandard" || name == "mscorlib";
}
