using SkiaSharp;

namespace Velmira.Packer;

/// <summary>Words in the game's font, baked into pictures.</summary>
public sealed class Lettering(string fontFile)
{
    readonly SKTypeface face = SKTypeface.FromFile(fontFile) ?? throw new ContentError(fontFile, "is no font");

    public float Width(string text, float size)
    {
        using SKFont font = Font(size);
        return font.MeasureText(text);
    }

    /// <param name="at">The left end of the base line.</param>
    /// <param name="outlines">From the outermost inwards: colour and full width of the pen.</param>
    public void Draw(SKCanvas canvas, string text, SKPoint at, float size, SKShader? shade, SKColor colour, params (SKColor Colour, float Width)[] outlines)
    {
        using SKFont font = Font(size);
        using SKPath path = font.GetTextPath(text, at);
        foreach ((SKColor pen, float width) in outlines)
        {
            using var line = new SKPaint { Color = pen, Style = SKPaintStyle.Stroke, StrokeWidth = width, StrokeJoin = SKStrokeJoin.Round, IsAntialias = true };
            canvas.DrawPath(path, line);
        }
        using var fill = new SKPaint { Color = colour, Shader = shade, IsAntialias = true };
        canvas.DrawPath(path, fill);
    }

    /// <summary>Else Linux rounds the width of every letter to whole pixels, and Windows does not.</summary>
    SKFont Font(float size) => new(face, size) { LinearMetrics = true, Subpixel = true };
}
