using System.Collections;
using System.Reflection;

namespace Platform;

/// <summary>
/// Copies a scene object with everything that a scene file can set. Doesn't copy private fields, or event handlers that
/// were added by code. References between the copied objects point to the copies.
/// </summary>
sealed class ObjectCopier
{
    /// <summary>Maps each original object, component, list and record to its copy.</summary>
    readonly Dictionary<object, object> copies = new(ReferenceEqualityComparer.Instance);
    readonly List<(Component From, Component To)> copiedComponents = [];

    internal static SceneObject Copy(SceneObject source)
    {
        var copier = new ObjectCopier();
        var root = copier.CopyTree(source);
        copier.CopyMembersOfComponents();
        return root;
    }

    void CopyMembersOfComponents()
    {
        foreach (var (from, to) in copiedComponents)
        {
            if (from is not Collider)
                CopyMembers(from, to);
        }

        // Colliders come last, because a collider without a size of its own uses the size of its widget.
        foreach (var (from, to) in copiedComponents)
        {
            if (from is Collider)
                CopyMembers(from, to);
        }
    }

    SceneObject CopyTree(SceneObject source)
    {
        var copy = SceneObject.CreateDetachedLike(source);
        copies[source] = copy;

        foreach (var component in source.Components)
        {
            var added = (Component)Activator.CreateInstance(component.GetType())!;
            copy.Attach(added);
            copies[component] = added;
            copiedComponents.Add((component, added));
        }

        foreach (var child in source.ChildList)
            copy.AddChildWhileDetached(CopyTree(child));

        return copy;
    }

    void CopyMembers(object from, object to)
    {
        foreach (var member in Member.GetAll(from.GetType()))
        {
            if (member.Copier != null)
                member.Copier.Copy(from, to);
            else if (member.Kind != ValueKind.Other)
                CopyMember(member, from, to);
        }
    }

    void CopyMember(Member member, object from, object to)
    {
        if (!TryGet(member, from, out object? value) || !TryGet(member, to, out object? current))
            return;

        if (member.Kind == ValueKind.Event)
        {
            CopyEvent(member, (Event?)value, (Event?)current, to);
            return;
        }

        object? copy = CopyValue(value, member.Kind);
        // Set only values that differ. Once a sprite's width is set, it no longer adapts to the image.
        if (!Equals(copy, current))
            member.Set(to, copy);
    }

    /// <summary>Returns false if the property throws, which some do until their component has been created.</summary>
    static bool TryGet(Member member, object owner, out object? value)
    {
        try
        {
            value = member.Get(owner);
            return true;
        }
        catch (TargetInvocationException)
        {
            value = null;
            return false;
        }
    }

    void CopyEvent(Member member, Event? from, Event? to, object owner)
    {
        if (from == null)
            return;

        if (to == null)
        {
            to = new Event();
            member.Set(owner, to);
        }

        to.BoundCalls = Array.ConvertAll(from.BoundCalls, call => call with { Argument = GetCopyOrOriginal(call.Argument) });
    }

    object? CopyValue(object? value, ValueKind kind)
    {
        if (value == null)
            return null;

        return kind switch
        {
            ValueKind.Object => GetCopyOrOriginal(value),
            ValueKind.List => CopyList((IList)value),
            ValueKind.Record => CopyRecord(value),
            _ => value,
        };
    }

    object? GetCopyOrOriginal(object? value) => value != null && copies.TryGetValue(value, out object? copy) ? copy : value;

    object CopyList(IList source)
    {
        if (copies.TryGetValue(source, out object? existing))
            return existing;

        var type = source.GetType();
        var itemType = ValueKinds.GetItemType(type)!;
        var kind = ValueKinds.GetKind(itemType);
        var items = Array.CreateInstance(itemType, source.Count);

        bool sharesItems = kind is ValueKind.Plain or ValueKind.Asset;
        if (sharesItems)
        {
            source.CopyTo(items, 0);
            var shallowCopy = CreateList(type, items);
            copies[source] = shallowCopy;
            return shallowCopy;
        }

        // Add the list to the copies before its items, because an item may refer back to the list.
        var copy = CreateList(type, items);
        copies[source] = copy;
        for (int i = 0; i < source.Count; i++)
            copy[i] = CopyValue(source[i], kind);

        return copy;
    }

    /// <summary>Creates an array or a list with the given items.</summary>
    static IList CreateList(Type type, Array items) =>
        type.IsArray ? items : (IList)Activator.CreateInstance(type, items)!;

    object CopyRecord(object source)
    {
        if (copies.TryGetValue(source, out object? existing))
            return existing;

        object copy = Activator.CreateInstance(source.GetType())!;
        copies[source] = copy;
        CopyMembers(source, copy);
        return copy;
    }
}
