using System.Reflection;

namespace Platform;

/// <summary>
/// Resets the static fields of the game's classes, so that tests don't affect each other. Read-only fields aren't
/// changed.
/// </summary>
static class StaticFields
{
    const BindingFlags DeclaredStatic =
        BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    static readonly MethodInfo CloneMethod =
        typeof(object).GetMethod("MemberwiseClone", BindingFlags.Instance | BindingFlags.NonPublic)!;

    static (FieldInfo Field, object? Value)[]? initialValues;

    internal static void Restore()
    {
        initialValues ??= FindMutableFields().Select(static f => (f, Copy(f.GetValue(null), []))).ToArray();
        foreach (var (field, value) in initialValues)
            field.SetValue(null, Copy(value, []));
    }

    static IEnumerable<FieldInfo> FindMutableFields()
    {
        var seen = new HashSet<Type>();
        foreach (var assembly in ComponentClasses.GetGameAssemblies().Where(static a => !IsTest(a)).ToArray())
        {
            foreach (var type in assembly.GetTypes())
            {
                // Also visit the base classes. A generic one has separate static fields for each type argument, but
                // GetTypes returns it only once.
                for (var current = type; current?.Assembly == assembly; current = current.BaseType)
                {
                    bool isNew = seen.Add(current);
                    if (!isNew)
                        break;

                    foreach (var field in GetMutableFields(current))
                        yield return field;
                }
            }
        }
    }

    static IEnumerable<FieldInfo> GetMutableFields(Type type)
    {
        bool isGenerated = type.Name.Contains('<');
        if (type.ContainsGenericParameters || isGenerated)
            return [];
        return type.GetFields(DeclaredStatic).Where(static field => !field.IsInitOnly && !field.IsLiteral);
    }

    static bool IsTest(Assembly assembly) =>
        Array.Exists(assembly.GetReferencedAssemblies(), static r => r.Name!.StartsWith("xunit", StringComparison.Ordinal));

    /// <summary>Makes deep copies of collections and the game's own objects. Other values are shared.</summary>
    static object? Copy(object? value, Dictionary<object, object> copies)
    {
        if (value == null || !MustCopy(value))
            return value;
        if (copies.TryGetValue(value, out object? existing))
            return existing;
        if (value is Array array)
            return CopyArray(array, copies);

        object copy = CloneMethod.Invoke(value, null)!;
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

    static Array CopyArray(Array array, Dictionary<object, object> copies)
    {
        var copy = (Array)array.Clone();
        copies[array] = copy;

        bool containsOnlyNumbers = copy.GetType().GetElementType()!.IsPrimitive;
        // Arrays with several dimensions share their elements, because SetValue would need one index for each.
        if (containsOnlyNumbers || copy.Rank > 1)
            return copy;

        for (int i = 0; i < copy.Length; i++)
            copy.SetValue(Copy(copy.GetValue(i), copies), i);
        return copy;
    }

    static bool MustCopy(object value)
    {
        var type = value.GetType();
        if (type.IsArray)
            return true;

        bool isImmutable = type.IsPrimitive || type.IsEnum || value is string or Delegate;
        // Comparers are in the same namespace as collections, but never change. They have no common interface to check.
        bool isComparer = type.Name.Contains("Comparer");
        if (isImmutable || isComparer || value is EngineObject)
            return false;

        bool isCollection = type.Namespace?.StartsWith("System.Collections", StringComparison.Ordinal) == true;
        return isCollection || type.IsValueType || IsGameType(type);
    }

    static bool IsGameType(Type type)
    {
        string typeNamespace = type.Namespace ?? "";
        bool isFromDotNet = typeNamespace.StartsWith("System", StringComparison.Ordinal)
            || typeNamespace.StartsWith("Microsoft", StringComparison.Ordinal);
        bool isFromEngine = type.Assembly == typeof(Component).Assembly;
        return !isFromDotNet && !isFromEngine;
    }
}
