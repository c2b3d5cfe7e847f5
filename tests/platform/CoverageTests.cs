namespace Velmira.Tests;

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
        Assert.InRange(bands.Sum(static band => (band.Right - band.Left) * (band.Bottom - band.Top)), 0.01, 0.25);
    }

    [Fact]
    public void A_part_of_an_atlas_has_its_own_bands()
    {
        byte[] pixels = new byte[Width * Height * 4];
        // Make only the upper half of the atlas opaque.
        Array.Fill(pixels, byte.MaxValue, 0, pixels.Length / 2);
        var coverage = new Coverage(pixels, Width, Height);
        Assert.Equal([new(0, 0, 1, 1)], coverage.GetBands(30, 40, 50, 60));
        Assert.Empty(coverage.GetBands(30, 200, 50, 60));
    }
}
