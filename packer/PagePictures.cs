using System.Text;
using System.Text.RegularExpressions;
using SkiaSharp;
using Svg.Skia;

namespace Velmira.Packer;

/// <summary>The pictures of the web pages: any drawing that a page names, and drawings that are put together from others.</summary>
public sealed partial class PagePictures(SourceFolder sources)
{
    /// <summary>Pixels to a unit: pages lie still, and a reader waits for them.</summary>
    const float Sharpness = 1.5f;

    /// <summary>Each as wide as the page needs that shows it largest.</summary>
    public IEnumerable<Job> Jobs() =>
        from page in sources.Files("pages", "*.html")
        from Match named in Named().Matches(File.ReadAllText(page))
        group (Page: page, Width: WidthOf(named, page)) by named.Groups["path"].Value into uses
        select Draw(uses.Key, uses.Max(u => u.Width), uses.First().Page);

    static int WidthOf(Match named, string page) => int.TryParse(named.Groups["width"].Value, out int width)
        ? width : throw new ContentError(page, $"{named.Groups["path"].Value}.png needs its width right after the address");

    Job Draw(string path, int width, string page)
    {
        string file = sources.At($"pictures/{path}.svg");
        if (!File.Exists(file)) throw new ContentError(page, $"there is no picture {path}.svg");
        var parts = new List<string>();
        string whole = Assemble(file, parts);
        return new([$"Pages/pictures/{path}.png"], parts, $"page picture {width} wide", to =>
        {
            using var drawing = new SKSvg();
            SKPicture picture = drawing.FromSvg(whole) ?? throw new ContentError(file, "is no SVG picture");
            SKRect size = picture.CullRect;
            using SKBitmap bitmap = Canvas.Draw((int)size.Width, (int)size.Height, Sharpness * width / size.Width, c => c.DrawPicture(picture));
            PaletteFile.Save(bitmap, to[0]);
        });
    }

    /// <summary>The text of a drawing with all that it places inside it, and idols with their white rim.</summary>
    /// <param name="parts">Takes the files that it is made of.</param>
    static string Assemble(string file, List<string> parts)
    {
        parts.Add(file);
        string text = HiddenRim().Replace(File.ReadAllText(file), "", 1);
        return Placed().Replace(text, placed =>
        {
            string part = Path.GetFullPath(placed.Groups[1].Value, Path.GetDirectoryName(Path.GetFullPath(file))!);
            if (!File.Exists(part)) throw new ContentError(file, $"there is no {placed.Groups[1].Value}", text.AsSpan(0, placed.Index).Count('\n') + 1);
            return $"href=\"data:image/svg+xml;base64,{Convert.ToBase64String(Encoding.UTF8.GetBytes(Assemble(part, parts)))}\"";
        });
    }

    [GeneratedRegex("src=\"/pages/pictures/(?<path>[^\"]+)\\.png\"( width=\"(?<width>\\d+)\")?")]
    private static partial Regex Named();

    [GeneratedRegex("href=\"([^\"#:]+\\.svg)\"")]
    private static partial Regex Placed();

    [GeneratedRegex(" display=\"none\"")]
    private static partial Regex HiddenRim();
}
