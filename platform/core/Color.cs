namespace Platform;

/// <summary>A colour with parts from 0 to 1.</summary>
public readonly record struct Color(float R, float G, float B, float A = 1)
{
    /// <summary>A colour as scene files call it; throws when the content names no such one.</summary>
    public static Color Named(string name) => (Color)ValueParser.Parse(name, typeof(Color));
}
