using System.Text;
using SkiaSharp;
using Svg.Skia;

namespace Velmira.Packer;

/// <summary>The white outline that separates idols from the background.</summary>
public static class IdolOutline
{
    const int Width = 11;

    /// <summary>Gaps with a smaller area, such as between an arm and the body, are white.</summary>
    const int MinGapArea = 60 * 60;

    /// <summary>Returns the SVG text with the outline behind the idol.</summary>
    public static string AddTo(string svg)
    {
        using var image = new SKSvg();
        if (image.FromSvg(svg) is not { } picture) return svg;

        string outline = $"""<path fill="#fff" stroke="#fff" stroke-width="{2 * Width}" stroke-linejoin="round" d="{Trace(picture)}"/>""";
        int contentStart = svg.IndexOf('>', svg.IndexOf("<svg")) + 1;
        return svg.Insert(contentStart, outline);
    }

    /// <summary>Returns the edges of the picture as path data.</summary>
    static string Trace(SKPicture picture)
    {
        using SKRegion region = FindOpaqueArea(picture);
        using SKPath edges = region.GetBoundaryPath() ?? throw new InvalidDataException("the picture is empty. Maybe its layers are hidden");
        var pathData = new StringBuilder();

        foreach (string contour in edges.ToSvgPathData().Split('M', StringSplitOptions.RemoveEmptyEntries))
        {
            using SKPath path = SKPath.ParseSvgPathData("M" + contour);
            SKPoint[] corners = path.Points;
            bool isSmallGap = GetSignedArea(corners) is < 0 and > -MinGapArea;
            if (isSmallGap) continue;

            // The edges follow the pixels. A line through their centers has no steps.
            IEnumerable<string> centers = corners.Chunk(2).Select(edge => $"{(edge[0].X + edge[^1].X) / 2} {(edge[0].Y + edge[^1].Y) / 2}");
            pathData.Append($"M{string.Join('L', centers)}Z");
        }

        return pathData.ToString();
    }

    static SKRegion FindOpaqueArea(SKPicture picture)
    {
        const byte MinAlpha = 90;
        SKRect size = picture.CullRect;
        using SKBitmap image = Canvas.Draw((int)size.Width, (int)size.Height, 1, c => c.DrawPicture(picture));
        ReadOnlySpan<byte> pixels = image.GetPixelSpan();

        var spans = new List<SKRectI>();
        for (int y = 0; y < image.Height; y++)
        {
            int start = 0;
            for (int x = 0; x <= image.Width; x++)
            {
                bool isOpaque = x < image.Width && pixels[y * image.RowBytes + x * image.BytesPerPixel + 3] > MinAlpha;
                if (isOpaque) continue;
                if (x > start) spans.Add(new(start, y, x, y + 1));
                start = x + 1;
            }
        }

        var region = new SKRegion();
        region.SetRects([.. spans]);
        return region;
    }

    /// <summary>Returns the area inside a contour. It's negative for gaps.</summary>
    static float GetSignedArea(SKPoint[] contour)
    {
        float area = 0;
        SKPoint previous = contour[^1];
        foreach (SKPoint point in contour)
        {
            area += (previous.X * point.Y - point.X * previous.Y) / 2;
            previous = point;
        }

        return area;
    }
}
