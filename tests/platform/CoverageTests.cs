namespace Velmira.Tests;

/// <summary>Transparent parts of an image aren't drawn. The bands are rectangles around the visible parts.</summary>
public class CoverageTests
{
    const int Width = 100, Height = 320;

    [Fact]
    public void Bands_cover_all_visible_pixels_but_no_gaps()
    {
        byte[] pixels = new byte[Width * Height * 4];
        (int X, int Y)[] visiblePixels = [(0, 0), (99, 3), (50, 200), (51, 319)];
        foreach (var (x, y) in visiblePixels)
        {
            int alphaIndex = (y * Width + x) * 4 + 3;
            pixels[alphaIndex] = 1;
        }

        var bands = new Coverage(pixels, Width, Height).GetBands(0, 0, Width, Height);

        Assert.All(visiblePixels, pixel => Assert.Single(bands, band =>
            band.Left * Width <= pixel.X && band.Right * Width > pixel.X
            && band.Top * Height <= pixel.Y && band.Bottom * Height > pixel.Y));

        // As a fraction of the image
        double coveredArea = bands.Sum(static band => (band.Right - band.Left) * (band.Bottom - band.Top));
        Assert.InRange(coveredArea, 0.01, 0.25);
    }

    [Fact]
    public void A_part_of_an_atlas_has_its_own_bands()
    {
        const int X = 30, PartWidth = 50, PartHeight = 60;
        byte[] pixels = new byte[Width * Height * 4];
        // Make only the upper half of the atlas opaque.
        Array.Fill(pixels, byte.MaxValue, 0, pixels.Length / 2);

        var coverage = new Coverage(pixels, Width, Height);

        Edges wholePart = new(0, 0, 1, 1);
        Assert.Equal([wholePart], coverage.GetBands(X, 40, PartWidth, PartHeight));
        Assert.Empty(coverage.GetBands(X, Height / 2 + 40, PartWidth, PartHeight));
    }
}
