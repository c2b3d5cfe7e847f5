using SkiaSharp;

namespace Velmira.Packer;

/// <summary>Words in the game's font, baked into pictures.</summary>
public sealed class TextPainter(string fontFile)
{
    readonly SKTypeface typeface = SKTypeface.FromFile(fontFile) ?? throw new ContentError(fontFile, "is no font");

    public float Width(string text, float size)
    {
        using SKFont font = CreateFont(size);
        return font.MeasureText(text);
    }

    /// <param name="position">The left end of the base line.</param>
    /// <param name="outlines">From the outermost inwards: colour and full width of the pen.</param>
    public void Draw(SKCanvas canvas, string text, SKPoint position, float size, SKShader? shader, SKColor color, params (SKColor Colour, float Width)[] outlines)
    {
        using SKFont font = CreateFont(size);
        using SKPath path = font.GetTextPath(text, position);
        foreach ((SKColor pen, float width) in outlines)
        {
            using var line = new SKPaint { Color = pen, Style = SKPaintStyle.Stroke, StrokeWidth = width, StrokeJoin = SKStrokeJoin.Round, IsAntialias = true };
            canvas.DrawPath(path, line);
        }
        using var fill = new SKPaint { Color = color, Shader = shader, IsAntialias = true };
        canvas.DrawPath(path, fill);
    }

    /// <summary>Else Linux rounds the width of every letter to whole pixels, and Windows does not.</summary>
    SKFont CreateFont(float size) => new(typeface, size) { LinearMetrics = true, Subpixel = true };
}
