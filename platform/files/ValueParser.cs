using System.Globalization;
using System.Numerics;

namespace Platform;

/// <summary>Parses numbers, text, vectors, colors and enum values in scene files.</summary>
static class ValueParser
{
    /// <summary>Throws a <see cref="FormatException"/> if the text isn't a valid value of this type.</summary>
    internal static object Parse(string text, Type type)
    {
        if (type == typeof(string))
            return text.Replace("\\n", "\n");
        if (type.IsEnum)
            return Enum.IsDefined(type, text) ? Enum.Parse(type, text) : throw CreateError(text, type);
        if (type == typeof(bool))
            return bool.TryParse(text, out bool value) ? value : throw CreateError(text, type);

        if (type == typeof(Vector2))
        {
            var numbers = ParseNumbers(text, type, minCount: 2, maxCount: 2);
            return new Vector2(numbers[0], numbers[1]);
        }

        if (type == typeof(Vector3))
            return ParseVector3(text);

        if (type == typeof(Color))
        {
            bool isName = char.IsLetter(text.FirstOrDefault());
            var numbers = ParseNumbers(isName ? ColorNames.Find(text) : text, type, minCount: 3, maxCount: 4);
            return new Color(numbers[0], numbers[1], numbers[2], numbers.Length > 3 ? numbers[3] : 1);
        }

        if (type == typeof(Rect))
        {
            var numbers = ParseNumbers(text, type, minCount: 4, maxCount: 4);
            return new Rect(numbers[0], numbers[1], numbers[2], numbers[3]);
        }

        // The conversion would ignore commas in numbers and read "0,3" as 3.
        if (type != typeof(char) && text.Contains(','))
            throw CreateError(text, type);

        try
        {
            return Convert.ChangeType(text, type);
        }
        catch (Exception e) when (e is InvalidCastException or OverflowException or FormatException)
        {
            throw CreateError(text, type);
        }
    }

    /// <summary>Parses "x y" or "x y z".</summary>
    internal static Vector3 ParseVector3(string text, float z = 0)
    {
        var numbers = ParseNumbers(text, typeof(Vector3), minCount: 2, maxCount: 3);
        return new Vector3(numbers[0], numbers[1], numbers.Length > 2 ? numbers[2] : z);
    }

    static float[] ParseNumbers(string text, Type type, int minCount, int maxCount)
    {
        string[] parts = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        var numbers = new float[parts.Length];
        bool isValid = parts.Length >= minCount && parts.Length <= maxCount;
        for (int i = 0; isValid && i < parts.Length; i++)
            isValid = float.TryParse(parts[i], NumberStyles.Float, null, out numbers[i]);
        return isValid ? numbers : throw CreateError(text, type);
    }

    static FormatException CreateError(string text, Type type) => new($"\"{text}\" is not a valid {type.Name}.");
}
