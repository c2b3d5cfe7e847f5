using System.Numerics;
using System.Xml;
using System.Xml.Linq;

namespace Platform;

/// <summary>
/// Reads the objects of a scene file into a <see cref="SceneBlueprint"/>. Adds any errors to it and continues.
/// </summary>
sealed class SceneFileReader(SceneBlueprint file)
{
    internal void Read(XElement root)
    {
        if (root.Name == "Scene")
            file.Roots.AddRange(root.Elements().Select(ReadObject));
        else
            file.Roots.Add(ReadObject(root));
    }

    static int GetLine(XObject node) => ((IXmlLineInfo)node).LineNumber;

    ObjectBlueprint ReadObject(XElement element)
    {
        var blueprint = new ObjectBlueprint(GetLine(element));
        string kind = element.Name.LocalName;
        if (kind is not ("Object" or "Use" or "At"))
            file.AddProblem(blueprint.Line, $"Expected an Object, not {kind}.");

        foreach (var attribute in element.Attributes())
            CatchFormatErrors(attribute, () => SetProperty(blueprint, kind, attribute.Name.LocalName, attribute.Value));

        if (kind == "Use" && blueprint.Template == null)
            file.AddProblem(blueprint.Line, "Use needs a Template.");
        if (kind == "At" && blueprint.ExistingChildPath == null)
            file.AddProblem(blueprint.Line, "At needs a Path.");

        foreach (var inner in element.Elements())
        {
            if (inner.Name.LocalName is "Object" or "Use" or "At")
                blueprint.Children.Add(ReadObject(inner));
            else
                CatchFormatErrors(inner, () => blueprint.Components.Add(ReadComponent(inner)));
        }

        return blueprint;
    }

    static void SetProperty(ObjectBlueprint blueprint, string kind, string name, string value)
    {
        switch (name)
        {
            case "Name" when kind != "At":
                blueprint.Name = value;
                break;
            case "Template" when kind == "Use":
                blueprint.Template = value;
                break;
            case "Path" when kind == "At":
                blueprint.ExistingChildPath = value;
                break;

            case "Pos":
                blueprint.Position = ValueParser.ParseVector3(value);
                break;
            case "Angles":
                blueprint.Angles = value.Contains(' ')
                    ? ValueParser.ParseVector3(value)
                    // A single number is a rotation within the screen's plane.
                    : new Vector3(0, 0, (float)ValueParser.Parse(value, typeof(float)));
                break;
            case "Scale":
                blueprint.Scale = ValueParser.ParseVector3(value, z: 1);
                break;

            case "Active":
                blueprint.Active = (bool)ValueParser.Parse(value, typeof(bool));
                break;
            case "Keep":
                blueprint.Keep = (bool)ValueParser.Parse(value, typeof(bool));
                break;

            case "Tag":
                blueprint.Tag = value;
                break;
            case "Layer":
                blueprint.Layer = value;
                break;
            default:
                throw new FormatException($"{kind} has no {name}.");
        }
    }

    ComponentBlueprint ReadComponent(XElement element)
    {
        string name = element.Name.LocalName;
        var type = ComponentClasses.Find(name);
        if (type == null || type.IsAbstract)
            throw new FormatException($"Unknown component {name}.");
        return new ComponentBlueprint(type, ReadSettings(element, type), GetLine(element));
    }

    /// <summary>Reads the attributes and child elements of a component or record.</summary>
    List<MemberAssignment> ReadSettings(XElement element, Type type)
    {
        var settings = new List<MemberAssignment>();
        foreach (var attribute in element.Attributes())
        {
            CatchFormatErrors(attribute, () =>
            {
                var member = FindMember(type, attribute.Name.LocalName);
                settings.Add(new MemberAssignment(member, ReadValue(member.Type, attribute.Value, attribute), GetLine(attribute)));
            });
        }

        foreach (var inner in element.Elements())
        {
            CatchFormatErrors(inner, () =>
            {
                var member = FindMember(type, inner.Name.LocalName);
                settings.Add(new MemberAssignment(member, ReadElement(member.Type, inner), GetLine(inner)));
            });
        }

        return settings;
    }

    static Member FindMember(Type type, string name) =>
        Member.Find(type, name) ?? throw new FormatException($"{type.Name} has no {name}.");

    /// <summary>Reads a value from a child element: a record, a list, or text that contains a semicolon.</summary>
    ValueFactory ReadElement(Type type, XElement element)
    {
        switch (ValueKinds.GetKind(type))
        {
            case ValueKind.Record:
                var settings = ReadSettings(element, type);
                return (builder, owner) => builder.CreateRecord(type, settings, owner);
            case ValueKind.List when element.HasElements:
                var itemType = ValueKinds.GetItemType(type)!;
                return CreateList(type, element.Elements().Select(e => ReadElement(itemType, e)).ToArray());
            default:
                return ReadValue(type, element.Value, element);
        }
    }

    /// <summary>Reads a value from text. References and assets are resolved later, when the objects exist.</summary>
    ValueFactory ReadValue(Type type, string text, XObject node)
    {
        int line = GetLine(node);
        switch (ValueKinds.GetKind(type))
        {
            case ValueKind.Plain:
                object value = ValueParser.Parse(text, type);
                return (_, _) => value;
            case ValueKind.Asset:
                return (builder, _) => builder.FindAsset(type, text, line);
            case ValueKind.Object:
                return (builder, owner) => builder.FindObject(type, text, owner);

            case ValueKind.Event:
                var calls = EventBinding.Parse(text);
                return (builder, owner) => calls.Select(call => call.Resolve(builder, owner)).ToArray();

            case ValueKind.List:
                var itemType = ValueKinds.GetItemType(type)!;
                string[] parts = text.Length == 0 ? [] : text.Split(';', StringSplitOptions.TrimEntries);
                return CreateList(type, parts.Select(part => ReadValue(itemType, part, node)).ToArray());
            default:
                throw new FormatException($"Values of type {type.Name} can't be written in scene files.");
        }
    }

    static ValueFactory CreateList(Type type, ValueFactory[] items) => (builder, owner) =>
    {
        var array = Array.CreateInstance(ValueKinds.GetItemType(type)!, items.Length);
        for (int i = 0; i < items.Length; i++)
            array.SetValue(items[i](builder, owner), i);
        return type.IsArray ? array : Activator.CreateInstance(type, array);
    };

    /// <summary>
    /// Runs an action. If it throws a <see cref="FormatException"/>, adds the message to the file's problems.
    /// </summary>
    void CatchFormatErrors(XObject node, Action read)
    {
        try
        {
            read();
        }
        catch (FormatException e)
        {
            file.AddProblem(GetLine(node), e.Message);
        }
    }
}
