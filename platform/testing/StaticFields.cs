using System.Collections;
using System.Reflection;

namespace Platform;

/// <summary>
/// Puts every static field of the game's classes back to its first value, so that one test never sees another's
/// state. Read-only fields are left alone.
/// </summary>
static class StaticFields
{
    const BindingFlags DeclaredStatic =
        BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    static readonly MethodInfo Clone =
        typeof(object).GetMethod("MemberwiseClone", BindingFlags.Instance | BindingFlags.NonPublic)!;

    static (FieldInfo Field, object? Value)[]? initialValues;

    internal static void Restore()
    {
        initialValues ??= FindAll().Select(static f => (f, Copy(f.GetValue(null), []))).ToArray();
        foreach (var (field, value) in initialValues)
        {
            field.SetValue(null, Copy(value, []));
        }
    }

    static IEnumerable<FieldInfo> FindAll()
    {
        var seen = new HashSet<Type>();
        foreach (var assembly in ComponentClasses.GetGameAssemblies().Where(static a => !IsTest(a)).ToArray())
        {
            foreach (var type in assembly.GetTypes())
            {
                // A generic base class has statics of its own for each class built on it.
                for (var current = type; current != null && current.Assembly == assembly && seen.Add(current); current = current.BaseType)
                {
                    bool isGenerated = current.Name.Contains('<');
                    foreach (var field in current.ContainsGenericParameters || isGenerated ? [] : current.GetFields(DeclaredStatic))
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
    static object? Copy(object? value, Dictionary<object, object> copies)
    {
        if (value == null || !MustCopy(value))
            return value;
        if (copies.TryGetValue(value, out object? existing))
            return existing;
        if (value is Array array)
        {
            var items = (Array)array.Clone();
            copies[value] = items;
            for (int i = 0; items.Rank == 1 && i < items.Length && !items.GetType().GetElementType()!.IsPrimitive; i++)
                items.SetValue(Copy(items.GetValue(i), copies), i);
            return items;
        }
        object copy = Clone.Invoke(value, null)!;
        copies[value] = copy;
        for (var type = value.GetType(); type != null && type != typeof(object); type = type.BaseType)
        {
            const BindingFlags DeclaredInstance =
                BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
            foreach (var field in type.GetFields(DeclaredInstance))
            {
                if (!field.FieldType.IsPrimitive)
                    field.SetValue(copy, Copy(field.GetValue(value), copies));
            }
        }
        return copy;
    }

    static bool MustCopy(object value)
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
