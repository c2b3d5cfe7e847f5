namespace Platform;

/// <summary>A color with channels from 0 to 1.</summary>
public readonly record struct Color(float R, float G, float B, float A = 1)
{
    /// <summary>Returns a color from <c>Resources/Colors.txt</c>. Throws if it isn't listed there.</summary>
    public static Color Named(string name) => (Color)ValueParser.Parse(name, typeof(Color));
}
