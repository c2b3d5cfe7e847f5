using SkiaSharp;

namespace Velmira.Packer;

/// <summary>Draws text into images, using the game's font.</summary>
public sealed class TextPainter(string fontFile)
{
    readonly SKTypeface typeface = SKTypeface.FromFile(fontFile) ?? throw new ContentError(fontFile, "not a valid font file");

    public float MeasureWidth(string text, float size)
    {
        using SKFont font = CreateFont(size);
        return font.MeasureText(text);
    }

    /// <param name="position">The left end of the baseline.</param>
    /// <param name="outlines">Colors and stroke widths, outermost first.</param>
    public void Draw(SKCanvas canvas, string text, SKPoint position, float size, SKColor color, params (SKColor Color, float Width)[] outlines)
    {
        using SKFont font = CreateFont(size);
        using SKPath path = font.GetTextPath(text, position);
        foreach ((SKColor outlineColor, float width) in outlines)
        {
            using var line = new SKPaint { Color = outlineColor, Style = SKPaintStyle.Stroke, StrokeWidth = width, StrokeJoin = SKStrokeJoin.Round, IsAntialias = true };
            canvas.DrawPath(path, line);
        }

        using var fill = new SKPaint { Color = color, IsAntialias = true };
        canvas.DrawPath(path, fill);
    }

    /// <summary>
    /// Creates a font with exact character widths. By default, Linux rounds them to whole pixels and Windows doesn't.
    /// </summary>
    SKFont CreateFont(float size) => new(typeface, size) { LinearMetrics = true, Subpixel = true };
}
