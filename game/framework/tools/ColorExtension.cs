namespace Velmira;

/// <summary>Hue (0 to 360 degrees), saturation and value (0 to 255) of a color.</summary>
public static class ColorExtension
{
    public static int h(this Color c)
    {
        float max = Max(c), range = max - Min(c);
        if (range == 0)
            return 0;

        float degrees;
        if (max == c.R)
            degrees = (c.G - c.B) * 60 / range;
        else if (max == c.G)
            degrees = (c.B - c.R) * 60 / range + 120;
        else
            degrees = (c.R - c.G) * 60 / range + 240;

        return (int)MathF.Round(degrees < 0 ? degrees + 360 : degrees);
    }

    public static int s(this Color c) => Max(c) == 0 ? 0 : (int)((Max(c) - Min(c)) * 255 / Max(c));

    public static int v(this Color c) => (int)(Max(c) * 255);

    /// <summary>Shifts the hue, saturation and value by the given amounts. The result is opaque.</summary>
    public static Color Offset(this Color c, int offsetH, int offsetS, int offsetV) =>
        ColorHSV.FromHsv(c.h() + offsetH, c.s() + offsetS, c.v() + offsetV);

    public static string ToString2(this Color c) =>
        $"R={c.R}, G={c.G}, B={c.B}, H={c.h()}, S={c.s()}, V={c.v()}";

    static float Max(Color c) => Math.Max(c.R, Math.Max(c.G, c.B));

    static float Min(Color c) => Math.Min(c.R, Math.Min(c.G, c.B));
}
