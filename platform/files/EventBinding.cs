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
        var (typeName, methodName, argumentText) = SplitCall(text);
        type = ComponentClasses.Find(typeName) ?? throw new FormatException($"Unknown component {typeName}.");
        int count = argumentText == "" ? 0 : 1;
        method = type.GetMethods().FirstOrDefault(m => m.Name == methodName && m.GetParameters().Length == count)
            ?? throw new FormatException($"{type.Name} has no method {methodName} with {count} arguments.");
        if (count == 0)
            return;

        argument = RemoveQuotes(argumentText);
        argumentType = method.GetParameters()[0].ParameterType;

        // Report an invalid argument now, not when the object is built.
        if (ValueKinds.GetKind(argumentType) == ValueKind.Plain)
            ValueParser.Parse(argument, argumentType);
    }

    /// <summary>Parses a semicolon-separated list of calls.</summary>
    internal static EventBinding[] Parse(string text)
    {
        if (!Cache.TryGetValue(text, out var bindings))
        {
            bindings = SplitCalls(text).Select(static call => new EventBinding(call)).ToArray();
            Cache[text] = bindings;
        }

        return bindings;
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

    static (string Type, string Method, string Argument) SplitCall(string text)
    {
        int open = text.IndexOf('(');
        bool hasParentheses = open >= 0;
        string name = hasParentheses ? text[..open] : text;
        int dot = name.IndexOf('.');
        if (dot < 0 || (hasParentheses && !text.EndsWith(')')))
            throw new FormatException($"\"{text}\" should read Class.Method or Class.Method(argument).");

        string argument = hasParentheses ? text[(open + 1)..^1].Trim() : "";
        return (name[..dot], name[(dot + 1)..], argument);
    }

    static string RemoveQuotes(string text)
    {
        bool isQuoted = text.Length > 1 && text[0] == '\'' && text[^1] == '\'';
        return isQuoted ? text[1..^1] : text;
    }

    /// <summary>Splits the text at semicolons, except inside quotes.</summary>
    static IEnumerable<string> SplitCalls(string text)
    {
        int start = 0;
        bool isInQuotes = false;

        for (int i = 0; i <= text.Length; i++)
        {
            bool isCallEnd = i == text.Length || (text[i] == ';' && !isInQuotes);
            if (isCallEnd)
            {
                string call = text[start..i].Trim();
                if (call.Length > 0)
                    yield return call;

                start = i + 1;
            }
            else if (text[i] == '\'')
            {
                isInQuotes = !isInQuotes;
            }
        }
    }
}
