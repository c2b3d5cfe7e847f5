using System.Reflection;

namespace Platform;

/// <summary>A call such as "Class.Method(argument)" that a scene file binds to an event.</summary>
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
        type = ComponentClasses.Find(name[..dot]) ?? throw new FormatException($"Unknown component {name[..dot]}.");
        string argumentText = open < 0 ? "" : text[(open + 1)..^1].Trim();
        argument = argumentText == "" ? null : argumentText;
        int count = argument == null ? 0 : 1;
        string methodName = name[(dot + 1)..];
        method = type.GetMethods().FirstOrDefault(m => m.Name == methodName && m.GetParameters().Length == count)
            ?? throw new FormatException($"{type.Name} has no method {methodName} with {count} arguments.");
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

    internal EventCall Resolve(SceneBuilder builder, SceneObject owner) =>
        new(type, method, ResolveArgument(builder, owner));

    object? ResolveArgument(SceneBuilder builder, SceneObject owner)
    {
        if (argument == null)
            return null;
        return ValueKinds.GetKind(argumentType!) == ValueKind.Object
            ? builder.FindObject(argumentType!, argument, owner)
            : ValueParser.Parse(argument, argumentType!);
    }

    /// <summary>Splits the text at semicolons, except inside quotes.</summary>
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
