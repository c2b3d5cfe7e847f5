namespace Platform;

static class ValueKinds
{
    internal static ValueKind GetKind(Type type)
    {
        if (type == typeof(string) || type.IsPrimitive || type.IsEnum || type == typeof(decimal)
            || type == typeof(Color) || type == typeof(Rect))
        {
            return ValueKind.Plain;
        }

        if (type == typeof(Texture) || type == typeof(Atlas) || type == typeof(AudioClip) || type == typeof(TextAsset))
            return ValueKind.Asset;
        if (type.IsAssignableTo(typeof(EngineObject)))
            return ValueKind.Object;
        if (type == typeof(Event))
            return ValueKind.Event;
        if (GetItemType(type) is { } item)
            return GetKind(item) == ValueKind.Other ? ValueKind.Other : ValueKind.List;

        // .NET structs, such as vectors, are plain values.
        if (type.Namespace?.StartsWith("System", StringComparison.Ordinal) == true)
            return type.IsValueType ? ValueKind.Plain : ValueKind.Other;

        bool canCreate = type.IsValueType || type.GetConstructor(Type.EmptyTypes) != null;
        return canCreate && !type.IsAbstract && !type.IsGenericType ? ValueKind.Record : ValueKind.Other;
    }

    /// <summary>Returns the element type of an array or list, or null for other types.</summary>
    internal static Type? GetItemType(Type type)
    {
        if (type.IsSZArray)
            return type.GetElementType();
        bool isList = type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>);
        return isList ? type.GetGenericArguments()[0] : null;
    }
}
