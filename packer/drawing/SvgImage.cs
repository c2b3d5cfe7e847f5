using System.Collections.Concurrent;
using System.Text.RegularExpressions;
using System.Xml;
using SkiaSharp;
using Svg.Skia;

namespace Velmira.Packer;

/// <summary>An SVG file. Each file is loaded only once.</summary>
public sealed partial class SvgImage
{
    static readonly ConcurrentDictionary<(string, bool), Lazy<SvgImage>> Cache = new();

    readonly SKData serializedPicture;

    public int Width { get; }
    public int Height { get; }

    /// <summary>Widths of the nine-patch borders: left, top, right, bottom. Null if the image has none.</summary>
    public int[]? Border { get; }

    /// <param name="withOutline">Whether to add the white outline that separates idols from the background.</param>
    public static SvgImage Load(string file, bool withOutline = false) => Cache.GetOrAdd((file, withOutline), _ => new(() => new SvgImage(file, withOutline))).Value;

    SvgImage(string file, bool withOutline)
    {
        try
        {
            string text = File.ReadAllText(file);
            if (withOutline) text = IdolOutline.AddTo(text);
            using var svg = new SKSvg();
            serializedPicture = svg.FromSvg(text)?.Serialize() ?? throw new ContentError(file, "not a valid SVG file");

            Match size = SizePattern().Match(text);
            if (!size.Success) throw new ContentError(file, "the svg element needs a width and a height");
            Width = (int)float.Parse(size.Groups[1].Value);
            Height = (int)float.Parse(size.Groups[2].Value);
            if (Width < 1 || Height < 1) throw new ContentError(file, $"invalid size {Width} x {Height}");

            Match border = NinePatchPattern().Match(text);
            if (border.Success) Border = [.. border.Groups.Values.Skip(1).Select(g => int.Parse(g.Value))];
        }
        catch (Exception e) when (e is not ContentError)
        {
            throw new ContentError(file, e.Message, (e as XmlException)?.LineNumber ?? 0);
        }
    }

    public void Draw(SKCanvas canvas)
    {
        // Skia analyzes paths while drawing them and stores the results in the picture, which can change a few edge
        // pixels the next time. With a new copy for each drawing, the result doesn't depend on the order of the jobs.
        using SKPicture picture = SKPicture.Deserialize(serializedPicture);
        canvas.DrawPicture(picture);
    }

    [GeneratedRegex("<svg[^>]*? width=\"([\\d.]+)\"[^>]*? height=\"([\\d.]+)\"")]
    private static partial Regex SizePattern();

    [GeneratedRegex(@"nine-patch borders left (\d+) top (\d+) right (\d+) bottom (\d+)")]
    private static partial Regex NinePatchPattern();
}
