using System.Collections;
using System.Reflection;

namespace Platform;

/// <summary>
/// Puts every static field of the game's classes back to its first value, so that one test never sees another's
/// state. Read-only fields are left alone.
/// </summary>
static class FirstValues
{
    const BindingFlags Own =
        BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    static readonly MethodInfo Clone =
        typeof(object).GetMethod("MemberwiseClone", BindingFlags.Instance | BindingFlags.NonPublic)!;

    static (FieldInfo Field, object? Value)[]? all;

    internal static void Restore()
    {
        all ??= Fields().Select(static f => (f, Copy(f.GetValue(null), []))).ToArray();
        foreach (var (field, value) in all)
        {
            field.SetValue(null, Copy(value, []));
        }
    }

    static IEnumerable<FieldInfo> Fields()
    {
        var seen = new HashSet<Type>();
        foreach (var assembly in ComponentClasses.Games().Where(static a => !IsTest(a)).ToArray())
        {
            foreach (var type in assembly.GetTypes())
            {
                // A generic base class has statics of its own for each class built on it.
                for (var at = type; at != null && at.Assembly == assembly && seen.Add(at); at = at.BaseType)
                {
                    bool isGenerated = at.Name.Contains('<');
                    foreach (var field in at.ContainsGenericParameters || isGenerated ? [] : at.GetFields(Own))
                    {
                        if (!field.IsInitOnly && !field.IsLiteral)
                            yield return field;
                    }
                }
            }
        }
    }

    static bool IsTest(Assembly assembly) =>
        Array.Exists(assembly.GetReferencedAssemblies(), static r => r.Name!.StartsWith("xunit", StringComparison.Ordinal));

    /// <summary>Copies collections and the game's own records as deep as they go; everything else is shared.</summary>
    static object? Copy(object? value, Dictionary<object, object> done)
    {
        if (value == null || !IsCopied(value))
            return value;
        if (done.TryGetValue(value, out object? known))
            return known;
        if (value is Array array)
        {
            var items = (Array)array.Clone();
            done[value] = items;
            for (int i = 0; items.Rank == 1 && i < items.Length && !items.GetType().GetElementType()!.IsPrimitive; i++)
                items.SetValue(Copy(items.GetValue(i), done), i);
            return items;
        }
        object copy = Clone.Invoke(value, null)!;
        done[value] = copy;
        for (var type = value.GetType(); type != null && type != typeof(object); type = type.BaseType)
        {
            const BindingFlags Inner =
                BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
            foreach (var field in type.GetFields(Inner))
            {
                if (!field.FieldType.IsPrimitive)
                    field.SetValue(copy, Copy(field.GetValue(value), done));
            }
        }
        return copy;
    }

    static bool IsCopied(object value)
    {
        var type = value.GetType();
        if (type.IsArray)
            return true;
        if (type.IsPrimitive || type.IsEnum || value is string or Delegate or EngineObject or IEqualityComparer
            || type.Name.Contains("Comparer"))
        {
            return false;
        }
        string space = type.Namespace ?? "";
        bool isForeign = type.Assembly == typeof(Component).Assembly
            || space.StartsWith("System", StringComparison.Ordinal)
            || space.StartsWith("Microsoft", StringComparison.Ordinal);
        return !isForeign || type.IsValueType || space.StartsWith("System.Collections", StringComparison.Ordinal);
    }
}
