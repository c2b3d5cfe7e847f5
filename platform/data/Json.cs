using System.Reflection;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Serialization.Metadata;

namespace Platform;

/// <summary>Records as JSON: public fields by their exact names, those of the base class first.</summary>
public static class Json
{
    private static readonly JsonSerializerOptions Options = new()
    {
        IncludeFields = true,
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        TypeInfoResolver = new DefaultJsonTypeInfoResolver { Modifiers = { FieldsInOrder } },
    };

    public static string Write(object record) => JsonSerializer.Serialize(record, Options);

    /// <summary>Unknown keys are ignored and absent ones keep the value of a new record.</summary>
    public static T Read<T>(string text) => JsonSerializer.Deserialize<T>(text.AsSpan().TrimEnd('\0'), Options)!;

    private static void FieldsInOrder(JsonTypeInfo type)
    {
        if (type.Kind != JsonTypeInfoKind.Object)
        {
            return;
        }
        var fields = type.Properties.Where(static p => p.AttributeProvider is FieldInfo)
            .OrderBy(static p => Depth(((FieldInfo)p.AttributeProvider!).DeclaringType)).ToArray();
        type.Properties.Clear();
        foreach (var field in fields)
        {
            type.Properties.Add(field);
        }
    }

    private static int Depth(Type? type) => type == null ? 0 : 1 + Depth(type.BaseType);
}
