namespace Platform;

/// <summary>A color with channels from 0 to 1.</summary>
public readonly record struct Color(float R, float G, float B, float A = 1)
{
    /// <summary>
    /// Returns a color by its name in the content. Throws a <see cref="FormatException"/> if there is none.
    /// </summary>
    public static Color Named(string name) => (Color)ValueParser.Parse(name, typeof(Color));
}
