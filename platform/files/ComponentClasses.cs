using System.Reflection;

namespace Platform;

/// <summary>Finds the component class for a name used in a scene file.</summary>
static class ComponentClasses
{
    static readonly string PlatformAssemblyName = typeof(Component).Assembly.GetName().Name!;
    static readonly Dictionary<string, Type> TypesByName = [];
    static readonly HashSet<string> DuplicateNames = [];
    static readonly HashSet<Assembly> CheckedAssemblies = [];
    static readonly List<Assembly> ComponentAssemblies = [];
    static bool areReferencesLoaded;

    /// <summary>Returns null if the class doesn't exist. Throws if two classes have this name.</summary>
    internal static Type? Find(string name)
    {
        if (!TypesByName.ContainsKey(name))
            AddNewComponentAssemblies();
        if (!TypesByName.ContainsKey(name))
            LoadReferencedAssemblies();

        if (DuplicateNames.Contains(name))
            throw new FormatException($"There are two components named {name}.");
        return TypesByName.GetValueOrDefault(name);
    }

    /// <summary>Returns the assemblies that contain the game's own classes.</summary>
    internal static IEnumerable<Assembly> GetGameAssemblies()
    {
        AddNewComponentAssemblies();
        LoadReferencedAssemblies();
        return ComponentAssemblies.Where(static a => a != typeof(Component).Assembly);
    }

    static void AddNewComponentAssemblies()
    {
        foreach (var assembly in AppDomain.CurrentDomain.GetAssemblies())
        {
            bool isNew = CheckedAssemblies.Add(assembly);
            if (!isNew || !UsesPlatform(assembly))
                continue;

            ComponentAssemblies.Add(assembly);
            foreach (var type in assembly.GetTypes())
            {
                if (type.IsAssignableTo(typeof(Component)) && !TypesByName.TryAdd(type.Name, type))
                    DuplicateNames.Add(type.Name);
            }
        }
    }

    /// <summary>
    /// Loads all referenced assemblies. .NET would load the game's assembly only when code first uses it, but a test
    /// may need its components earlier.
    /// </summary>
    static void LoadReferencedAssemblies()
    {
        if (areReferencesLoaded)
            return;

        // The list grows during this loop.
        for (int i = 0; i < ComponentAssemblies.Count; i++)
        {
            foreach (var reference in ComponentAssemblies[i].GetReferencedAssemblies())
            {
                if (!IsSystemAssembly(reference.Name!))
                    Assembly.Load(reference);
            }

            AddNewComponentAssemblies();
        }

        areReferencesLoaded = true;
    }

    static bool UsesPlatform(Assembly assembly) =>
        assembly == typeof(Component).Assembly
        || Array.Exists(assembly.GetReferencedAssemblies(), static r => r.Name == PlatformAssemblyName);

    static bool IsSystemAssembly(string name) =>
        name.StartsWith("System", StringComparison.Ordinal) || name.StartsWith("Microsoft", StringComparison.Ordinal)
        || name == "netstandard" || name == "mscorlib";
}
