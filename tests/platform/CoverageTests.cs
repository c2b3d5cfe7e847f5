namespace Velmira.Tests;

/// <summary>Transparent parts of an image aren't drawn. The bands are rectangles around the visible parts.</summary>
public class CoverageTests
{
    const int Width = 100, Height = 320;

    [Fact]
    public void Bands_cover_all_visible_pixels_but_skip_most_transparent_ones()
    {
        // Two pixels at the top, one in the lower half and one at the bottom
        (int X, int Y)[] visiblePixels = [(0, 0), (99, 3), (50, 200), (51, 319)];
        byte[] pixels = new byte[Width * Height * 4];
        foreach (var (x, y) in visiblePixels)
        {
            int alphaIndex = (y * Width + x) * 4 + 3;
            pixels[alphaIndex] = 1;
        }

        var bands = new Coverage(pixels, Width, Height).GetBands(0, 0, Width, Height);

        Assert.All(visiblePixels, pixel => Assert.Single(bands, band => Contains(band, pixel.X, pixel.Y)));
        double coveredFraction = bands.Sum(static band => (band.Right - band.Left) * (band.Bottom - band.Top));
        Assert.True(coveredFraction < 0.25, $"The bands cover {coveredFraction:P0} of the image.");

        // The edges of a band are fractions of the image.
        static bool Contains(Edges band, int x, int y) =>
            band.Left * Width <= x && x < band.Right * Width && band.Top * Height <= y && y < band.Bottom * Height;
    }

    [Fact]
    public void A_part_of_an_atlas_has_its_own_bands()
    {
        // Make only the upper half of the atlas opaque.
        byte[] pixels = new byte[Width * Height * 4];
        Array.Fill(pixels, byte.MaxValue, 0, pixels.Length / 2);
        var atlas = new Coverage(pixels, Width, Height);

        var opaquePart = atlas.GetBands(left: 30, top: 40, width: 50, height: 60);
        var transparentPart = atlas.GetBands(left: 30, top: Height / 2 + 40, width: 50, height: 60);

        // The edges are fractions of the part, so this band covers all of it.
        Assert.Equal([new Edges(Left: 0, Top: 0, Right: 1, Bottom: 1)], opaquePart);
        Assert.Empty(transparentPart);
    }
}
