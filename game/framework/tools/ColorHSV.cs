namespace Velmira;

public static class ColorHSV
{
    /// <summary>
    /// Hue in degrees, wrapped if necessary. Saturation and value are clamped to the range from 0 to 255.
    /// </summary>
    public static Color FromHsv(int h, int s, int v) =>
        FromHsv((float)kx_u.Repeat(h, 0, 359), kx_u.Clampi(s, 0, 255) / 255f, kx_u.Clampi(v, 0, 255) / 255f);

    /// <summary>Hue from 0 to 360. Saturation and value from 0 to 1.</summary>
    public static Color FromHsv(float h, float s, float v)
    {
        if (h is not (>= 0 and <= 360))
            throw new ArgumentOutOfRangeException(nameof(h), "0～360で指定してください。");
        if (s is not (>= 0 and <= 1))
            throw new ArgumentOutOfRangeException(nameof(s), "0.0～1.0で指定してください。");
        if (v is not (>= 0 and <= 1))
            throw new ArgumentOutOfRangeException(nameof(v), "0.0～1.0で指定してください。");

        if (s == 0)
            return new Color(v, v, v);

        // In each sixth of the color wheel, one component is v, one is min, and one rises or falls with the hue.
        float sector = MathF.Floor(h / 60);
        float fraction = h / 60 - sector;
        float min = v * (1 - s);
        float falling = v * (1 - fraction * s);
        float rising = v * (1 - (1 - fraction) * s);

        return ((int)sector % 6) switch
        {
            0 => new Color(v, rising, min),
            1 => new Color(falling, v, min),
            2 => new Color(min, v, rising),
            3 => new Color(min, falling, v),
            4 => new Color(rising, min, v),
            _ => new Color(v, min, falling),
        };
    }
}
