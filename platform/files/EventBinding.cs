using System.Reflection;

namespace Platform;

/// <summary>One "Class.Method(argument)" of a file.</summary>
sealed class EventBinding
{
    static readonly Dictionary<string, EventBinding[]> Cache = [];

    readonly Type type;
    readonly MethodInfo method;
    readonly string? argument;
    readonly Type? argumentType;

    EventBinding(string text)
    {
        int open = text.IndexOf('(');
        string name = open < 0 ? text : text[..open];
        int dot = name.IndexOf('.');
        if (dot < 0 || (open >= 0 && !text.EndsWith(')')))
            throw new FormatException($"\"{text}\" should read Class.Method or Class.Method(argument).");
        type = ComponentClasses.Find(name[..dot]) ?? throw new FormatException($"There is no component {name[..dot]}.");
        argument = open < 0 ? null : text[(open + 1)..^1].Trim();
        argument = argument == "" ? null : argument;
        int count = argument == null ? 0 : 1;
        method = type.GetMethods().FirstOrDefault(m => m.Name == name[(dot + 1)..] && m.GetParameters().Length == count)
            ?? throw new FormatException($"{type.Name} has no method {name[(dot + 1)..]} with {count} arguments.");
        if (argument == null)
            return;
        argumentType = method.GetParameters()[0].ParameterType;
        if (argument.Length > 1 && argument[0] == '\'' && argument[^1] == '\'')
            argument = argument[1..^1];
        if (ValueKinds.GetKind(argumentType) == ValueKind.Plain)
            ValueParser.Parse(argument, argumentType);
    }

    internal static EventBinding[] Parse(string text)
    {
        if (!Cache.TryGetValue(text, out var calls))
            Cache[text] = calls = Split(text).Select(static call => new EventBinding(call)).ToArray();
        return calls;
    }

    internal EventCall Resolve(SceneBuilder builder, SceneObject owner)
    {
        object? value = argument == null ? null
            : ValueKinds.GetKind(argumentType!) == ValueKind.Object ? builder.FindObject(argumentType!, argument, owner)
            : ValueParser.Parse(argument, argumentType!);
        return new EventCall(type, method, value);
    }

    /// <summary>At the semicolons that are not part of a quoted text.</summary>
    static IEnumerable<string> Split(string text)
    {
        int start = 0;
        bool quoted = false;
        for (int i = 0; i <= text.Length; i++)
        {
            if (i == text.Length || (text[i] == ';' && !quoted))
            {
                string call = text[start..i].Trim();
                if (call.Length > 0)
                    yield return call;
                start = i + 1;
            }
            else if (text[i] == '\'')
            {
                quoted = !quoted;
            }
        }
    }
}
