using System.Reflection;

namespace Platform;

/// <summary>A public field or settable property of a component or record: what files fill and copies take over.</summary>
sealed class Member
{
    static readonly Dictionary<Type, Member[]> Known = [];

    readonly FieldInfo? field;
    readonly PropertyInfo? property;

    Member(MemberInfo info)
    {
        field = info as FieldInfo;
        property = info as PropertyInfo;
        Info = info;
        Type = field?.FieldType ?? property!.PropertyType;
        Kind = ValueKinds.Of(Type);
        if (Kind is ValueKind.Plain or ValueKind.Asset && property?.DeclaringType!.IsValueType == false)
            Copy = PropertyCopy.Of(property);
    }

    internal MemberInfo Info { get; }

    internal string Name => Info.Name;

    internal Type Type { get; }

    internal ValueKind Kind { get; }

    /// <summary>The short way from a component to its copy, where there is one.</summary>
    internal PropertyCopy? Copy { get; }

    /// <summary>
    /// All members of a class, its own before those of its base: a sprite knows its picture before its width is set.
    /// </summary>
    internal static Member[] Of(Type type)
    {
        if (!Known.TryGetValue(type, out var members))
            Known[type] = members = Read(type).DistinctBy(static m => m.Name).ToArray();
        return members;
    }

    internal static Member? Find(Type type, string name) => Array.Find(Of(type), m => m.Name == name);

    internal object? Get(object owner) => field != null ? field.GetValue(owner) : property!.GetValue(owner);

    internal void Set(object owner, object? value)
    {
        if (field != null)
            field.SetValue(owner, value);
        else
            property!.SetValue(owner, value, BindingFlags.DoNotWrapExceptions, null, null, null);
    }

    static IEnumerable<Member> Read(Type type)
    {
        const BindingFlags Own = BindingFlags.Public | BindingFlags.Instance | BindingFlags.DeclaredOnly;
        for (var at = type; at != null && at != typeof(object) && at != typeof(EngineObject); at = at.BaseType)
        {
            foreach (var field in at.GetFields(Own))
            {
                if (!field.IsInitOnly || field.FieldType == typeof(Event))
                    yield return new Member(field);
            }
            foreach (var property in at.GetProperties(Own))
            {
                bool canWrite = property.SetMethod?.IsPublic == true || property.PropertyType == typeof(Event);
                if (canWrite && property.GetMethod?.IsPublic == true && property.GetIndexParameters().Length == 0)
                    yield return new Member(property);
            }
        }
    }
}
