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
}
