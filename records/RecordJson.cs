using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Serialization.Metadata;

namespace Velmira;

/// <summary>
/// The JSON form of the records, the same for game and server: public fields by their exact names in order of
/// declaration, those of the base class first. Unknown keys are ignored, absent ones leave 0 or null.
/// </summary>
public static class RecordJson
{
    static readonly JsonSerializerOptions Options = new()
    {
        IncludeFields = true,
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        TypeInfoResolver = new DefaultJsonTypeInfoResolver { Modifiers = { PutBaseClassFirst } },
    };

    public static byte[] Write(object record) =>
        JsonSerializer.SerializeToUtf8Bytes(record, record.GetType(), Options);

    public static string WriteText(object record) => JsonSerializer.Serialize(record, record.GetType(), Options);

    /// <summary>Reads UTF-8 text; the zero bytes that a cipher leaves at the end do not count.</summary>
    /// <exception cref="JsonException">The text is no JSON object of this record.</exception>
    public static T Read<T>(ReadOnlySpan<byte> utf8) =>
        JsonSerializer.Deserialize<T>(utf8.TrimEnd((byte)0), Options) ?? throw new JsonException("null is no record");

    public static T Read<T>(string text) => Read<T>(Encoding.UTF8.GetBytes(text));

    /// <summary>
    /// Reads a row of each of its lists on another thread. That takes long the first time only, and then the frame
    /// that reads the real lists is free of it.
    /// </summary>
    public static Task Prepare<T>() => Task.Run(() =>
    {
        var lists = typeof(T).GetFields().Where(field => field.FieldType.IsGenericType).Select(field => $"\"{field.Name}\":[{{}}]");
        Read<T>($"{{{string.Join(',', lists)}}}");
    });

    static void PutBaseClassFirst(JsonTypeInfo type)
    {
        foreach (var field in type.Properties)
            field.Order = Depth(((System.Reflection.MemberInfo)field.AttributeProvider!).DeclaringType);
    }

    static int Depth(Type? type) => type == null ? 0 : 1 + Depth(type.BaseType);
}
