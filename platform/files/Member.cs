using System.Reflection;

namespace Platform;

/// <summary>
/// A public field or settable property of a component or record. Scene files can set it, and clones copy it.
/// </summary>
sealed class Member
{
    static readonly Dictionary<Type, Member[]> Cache = [];

    readonly FieldInfo? field;
    readonly PropertyInfo? property;

    Member(MemberInfo info)
    {
        field = info as FieldInfo;
        property = info as PropertyInfo;
        Info = info;
        Type = field?.FieldType ?? property!.PropertyType;
        Kind = ValueKinds.GetKind(Type);

        bool canShareValue = Kind is ValueKind.Plain or ValueKind.Asset;
        if (canShareValue && property != null && !property.DeclaringType!.IsValueType)
            Copier = PropertyCopier.Create(property);
    }

    internal MemberInfo Info { get; }

    internal string Name => Info.Name;

    internal Type Type { get; }

    internal ValueKind Kind { get; }

    /// <summary>Copies the property without reflection. Null if that isn't possible.</summary>
    internal PropertyCopier? Copier { get; }

    /// <summary>
    /// Returns all members of a type, starting with the most derived class. Copying a sprite relies on this order: its
    /// image must be set before its width, which depends on the image.
    /// </summary>
    internal static Member[] GetAll(Type type)
    {
        if (!Cache.TryGetValue(type, out var members))
        {
            members = FindAll(type).DistinctBy(static m => m.Name).ToArray();
            Cache[type] = members;
        }

        return members;
    }

    internal static Member? Find(Type type, string name) => Array.Find(GetAll(type), m => m.Name == name);

    internal object? Get(object owner) => field != null ? field.GetValue(owner) : property!.GetValue(owner);

    internal void Set(object owner, object? value)
    {
        if (field != null)
            field.SetValue(owner, value);
        else
        {
            const BindingFlags Flags = BindingFlags.DoNotWrapExceptions;
            property!.SetValue(owner, value, Flags, binder: null, index: null, culture: null);
        }
    }

    /// <summary>
    /// Finds the members that scene files can set. Events may be read-only, because only their bound calls change.
    /// </summary>
    static IEnumerable<Member> FindAll(Type type)
    {
        const BindingFlags PublicDeclared = BindingFlags.Public | BindingFlags.Instance | BindingFlags.DeclaredOnly;
        for (var current = type; current != null; current = current.BaseType)
        {
            foreach (var field in current.GetFields(PublicDeclared))
            {
                if (!field.IsInitOnly || field.FieldType == typeof(Event))
                    yield return new Member(field);
            }

            foreach (var property in current.GetProperties(PublicDeclared))
            {
                bool canWrite = property.SetMethod?.IsPublic == true || property.PropertyType == typeof(Event);
                if (canWrite && property.GetMethod?.IsPublic == true && property.GetIndexParameters().Length == 0)
                    yield return new Member(property);
            }
        }
    }
}
