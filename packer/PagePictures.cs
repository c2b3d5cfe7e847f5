using System.Text;
using System.Text.RegularExpressions;
using SkiaSharp;
using Svg.Skia;

namespace Velmira.Packer;

/// <summary>Renders the SVG images that the web pages use. Some of them embed other SVG files.</summary>
public sealed partial class PagePictures(SourceFolder sources)
{
    /// <summary>Pixels per CSS pixel. Lower than in the game, to keep the pages small.</summary>
    const float PixelsPerUnit = 1.5f;

    /// <summary>
    /// Creates a job for each image. If several pages use an image, it's rendered at the largest width.
    /// </summary>
    public IEnumerable<Job> CreateJobs() =>
        from page in sources.Files("pages", "*.html")
        let text = File.ReadAllText(page)
        from season in Enumerable.Range(0, SeasonalContent.SeasonCount)
        from Match reference in PictureReferencePattern().Matches(SeasonalContent.InsertValues(text, season))
        group (Page: page, Width: GetWidth(reference, page)) by reference.Groups["path"].Value into uses
        select CreateJob(uses.Key, uses.Max(u => u.Width), uses.First().Page);

    static int GetWidth(Match reference, string page)
    {
        if (int.TryParse(reference.Groups["width"].Value, out int width)) return width;
        throw new ContentError(page, $"{reference.Groups["path"].Value}.png: add a width attribute right after src");
    }

    Job CreateJob(string path, int width, string page)
    {
        string file = sources.At($"pictures/{path}.svg");
        if (!File.Exists(file)) throw new ContentError(page, $"pictures/{path}.svg not found");

        return new([$"Pages/pictures/{path}.png"], [.. FindUsedFiles(file)], $"page picture {width} wide", outputs =>
        {
            using var image = new SKSvg();
            SKPicture picture = image.FromSvg(ReadAndEmbedImages(file)) ?? throw new ContentError(file, "not a valid SVG file");

            SKRect size = picture.CullRect;
            float scale = PixelsPerUnit * width / size.Width;
            using SKBitmap bitmap = Canvas.Draw((int)size.Width, (int)size.Height, scale, c => c.DrawPicture(picture));
            PalettePng.Save(bitmap, outputs[0]);
        });
    }

    /// <summary>Returns the file and all SVG files that it embeds.</summary>
    static IEnumerable<string> FindUsedFiles(string file)
    {
        string text = File.ReadAllText(file);
        return SvgReference().Matches(text).SelectMany(reference =>
        {
            string imageFile = GetImageFile(reference, file);
            int line = text.AsSpan(0, reference.Index).Count('\n') + 1;
            if (!File.Exists(imageFile)) throw new ContentError(file, $"{reference.Groups[1].Value} not found", line);
            return FindUsedFiles(imageFile);
        }).Prepend(file);
    }

    /// <summary>Returns the SVG text with all referenced images embedded. Idols get their white outline.</summary>
    static string ReadAndEmbedImages(string file)
    {
        string text = File.ReadAllText(file);
        bool isIdol = Path.GetFileName(Path.GetDirectoryName(file)) == "bodies";
        if (isIdol) text = IdolOutline.AddTo(text);

        return SvgReference().Replace(text, reference =>
        {
            byte[] image = Encoding.UTF8.GetBytes(ReadAndEmbedImages(GetImageFile(reference, file)));
            return $"href=\"data:image/svg+xml;base64,{Convert.ToBase64String(image)}\"";
        });
    }

    static string GetImageFile(Match reference, string file) =>
        Path.GetFullPath(reference.Groups[1].Value, Path.GetDirectoryName(Path.GetFullPath(file))!);

    [GeneratedRegex("src=\"/pages/pictures/(?<path>[^\"]+)\\.png\"( width=\"(?<width>\\d+)\")?")]
    private static partial Regex PictureReferencePattern();

    [GeneratedRegex("href=\"([^\"#:]+\\.svg)\"")]
    private static partial Regex SvgReference();
}
