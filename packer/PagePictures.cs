using System.Text;
using System.Text.RegularExpressions;
using SkiaSharp;
using Svg.Skia;

namespace Velmira.Packer;

/// <summary>The pictures of the web pages: any drawing that a page names, and drawings that are put together from others.</summary>
public sealed partial class PagePictures(SourceFolder sources)
{
    /// <summary>Pixels to a unit: pages lie still, and a reader waits for them.</summary>
    const float PixelsPerUnit = 1.5f;

    /// <summary>Each as wide as the page needs that shows it largest.</summary>
    public IEnumerable<Job> CreateJobs() =>
        from page in sources.Files("pages", "*.html")
        from Match named in PictureReference().Matches(File.ReadAllText(page))
        group (Page: page, Width: GetWidth(named, page)) by named.Groups["path"].Value into uses
        select CreateJob(uses.Key, uses.Max(u => u.Width), uses.First().Page);

    static int GetWidth(Match reference, string page) => int.TryParse(reference.Groups["width"].Value, out int width)
        ? width : throw new ContentError(page, $"{reference.Groups["path"].Value}.png needs its width right after the address");

    Job CreateJob(string path, int width, string page)
    {
        string file = sources.At($"pictures/{path}.svg");
        if (!File.Exists(file)) throw new ContentError(page, $"there is no picture {path}.svg");
        var files = new List<string>();
        string svg = InlineImages(file, files);
        return new([$"Pages/pictures/{path}.png"], files, $"page picture {width} wide", to =>
        {
            using var image = new SKSvg();
            SKPicture picture = image.FromSvg(svg) ?? throw new ContentError(file, "is no SVG picture");
            SKRect size = picture.CullRect;
            using SKBitmap bitmap = Canvas.Draw((int)size.Width, (int)size.Height, PixelsPerUnit * width / size.Width, c => c.DrawPicture(picture));
            PalettePng.Save(bitmap, to[0]);
        });
    }

    /// <summary>The text of a drawing with all that it places inside it, and idols with their white rim.</summary>
    /// <param name="files">Takes the files that it is made of.</param>
    static string InlineImages(string file, List<string> files)
    {
        files.Add(file);
        string text = HiddenOutline().Replace(File.ReadAllText(file), "", 1);
        return SvgReference().Replace(text, reference =>
        {
            string imageFile = Path.GetFullPath(reference.Groups[1].Value, Path.GetDirectoryName(Path.GetFullPath(file))!);
            if (!File.Exists(imageFile)) throw new ContentError(file, $"there is no {reference.Groups[1].Value}", text.AsSpan(0, reference.Index).Count('\n') + 1);
            return $"href=\"data:image/svg+xml;base64,{Convert.ToBase64String(Encoding.UTF8.GetBytes(InlineImages(imageFile, files)))}\"";
        });
    }

    [GeneratedRegex("src=\"/pages/pictures/(?<path>[^\"]+)\\.png\"( width=\"(?<width>\\d+)\")?")]
    private static partial Regex PictureReference();

    [GeneratedRegex("href=\"([^\"#:]+\\.svg)\"")]
    private static partial Regex SvgReference();

    [GeneratedRegex(" display=\"none\"")]
    private static partial Regex HiddenOutline();
}
