using System.Collections;
using vosk;

namespace Velmira;

/// <summary>Copies records, so that the player's data and the server's responses don't share them.</summary>
static class RecordExtensions
{
    public static T Copy<T>(this T source) where T : Record, new()
    {
        var copy = new T();
        source.CopyTo(copy);
        return copy;
    }

    /// <summary>Copies all fields. Lists are copied too, but not their elements.</summary>
    public static void CopyTo<T>(this T source, T target) where T : Record
    {
        foreach (var field in typeof(T).GetFields())
        {
            object? value = field.GetValue(source);
            // Copy lists with the constructor that takes the original's elements.
            if (value is IList)
                value = Activator.CreateInstance(field.FieldType, value);
            field.SetValue(target, value);
        }
    }
}
