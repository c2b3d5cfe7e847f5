using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Serialization.Metadata;

namespace Velmira;

/// <summary>
/// Converts records to and from JSON for the game and the server. Public fields are written with their exact names in
/// declaration order, starting with those of the base class. Unknown keys are ignored. Fields missing from the JSON are
/// 0 or null.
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

    /// <summary>
    /// Reads a record from UTF-8 text. Ignores zero bytes at the end, which are left over from decryption.
    /// </summary>
    /// <exception cref="JsonException">The text isn't a valid record of this type.</exception>
    public static T Read<T>(ReadOnlySpan<byte> utf8) =>
        JsonSerializer.Deserialize<T>(utf8.TrimEnd((byte)0), Options) ?? throw new JsonException("The JSON is null instead of a record.");

    public static T Read<T>(string text) => Read<T>(Encoding.UTF8.GetBytes(text));

    /// <summary>
    /// Warms up the JSON reader for a type of record on another thread. The first read of each type is slow and would
    /// otherwise delay a frame.
    /// </summary>
    public static Task Prepare<T>() => Task.Run(() =>
    {
        var lists = typeof(T).GetFields().Where(field => field.FieldType.IsGenericType).Select(field => $"\"{field.Name}\":[{{}}]");
        Read<T>($"{{{string.Join(',', lists)}}}");
    });

    static void PutBaseClassFirst(JsonTypeInfo type)
    {
        foreach (var field in type.Properties)
            field.Order = GetInheritanceDepth(((System.Reflection.MemberInfo)field.AttributeProvider!).DeclaringType);
    }

    static int GetInheritanceDepth(Type? type) => type == null ? 0 : 1 + GetInheritanceDepth(type.BaseType);
}
