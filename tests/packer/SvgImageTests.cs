using SkiaSharp;
using Velmira.Packer;
using Canvas = Velmira.Packer.Canvas;

namespace Velmira.Tests;

public sealed class SvgImageTests : IDisposable
{
    /// <summary>SVG path of an almost round shape that is 45 units wide.</summary>
    const string Shape = "c12.5.9 21.8 11.7 21 24.1-.9 12.5-11.6 21.8-24.1 21-12.5-.9-21.8-11.6-21-24.1.9-12.5 11.7-21.8 24.1-21z";

    readonly string folder = Directory.CreateTempSubdirectory("velmira-svg-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    /// <summary>If the bytes of an unchanged image differed, every player would download the image again.</summary>
    [Fact]
    public void Drawing_an_image_again_gives_the_same_pixels()
    {
        // At this scale, the outlines are thinner than a pixel.
        const float Scale = 0.33f;
        // Draw many shapes, because differences occur only at some positions.
        var shapes = from x in Enumerable.Range(0, 10)
                     from y in Enumerable.Range(0, 10)
                     select $"<path fill=\"red\" stroke=\"red\" stroke-width=\"2.8\" d=\"M{25.4 + x * 50.1:0.0} {2.8 + y * 50.1:0.0}{Shape}\"/>";
        string file = Path.Combine(folder, "shapes.svg");
        File.WriteAllText(file, $"<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"500\" height=\"500\">{string.Concat(shapes)}</svg>");

        SvgImage image = SvgImage.Load(file);

        using SKBitmap first = Canvas.Draw(image, Scale), second = Canvas.Draw(image, Scale);

        Assert.Contains(SKColors.Red, first.Pixels);
        Assert.Equal(first.Bytes, second.Bytes);
    }

    [Fact]
    public void Idols_get_a_white_outline_that_fills_small_gaps()
    {
        const int LeftEdge = 100, Center = 150, OutlineWidth = 11;
        const string Square = "M100 100h100v100h-100z", Gap = "M130 130h40v40h-40z";
        string file = Path.Combine(folder, "idol.svg");
        File.WriteAllText(file, $"<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"300\" height=\"300\"><path fill=\"red\" fill-rule=\"evenodd\" d=\"{Square}{Gap}\"/></svg>");

        using SKBitmap image = Canvas.Draw(SvgImage.Load(file, withOutline: true), 1);

        Assert.Equal(SKColors.Red, image.GetPixel(LeftEdge + 1, Center));
        Assert.Equal(SKColors.White, image.GetPixel(Center, Center));
        Assert.Equal(SKColors.White, image.GetPixel(LeftEdge - OutlineWidth + 1, Center));
        Assert.Equal(SKColors.Empty, image.GetPixel(LeftEdge - OutlineWidth - 2, Center));
    }
}
