namespace Velmira.Tests;

public class FlashMeterTests
{
    /// <summary>
    /// A square of cells in the upper left corner switches between two brightness levels, from 0 (black) to 1 (white).
    /// </summary>
    [Theory]
    [InlineData(5, 0, 1, 8, true)]
    [InlineData(3, 0, 1, 8, false)] // only three flashes per second
    [InlineData(5, 0, 1, 4, false)] // a small area
    [InlineData(5, 0.4f, 0.48f, 8, false)] // a small difference
    [InlineData(5, 0.85f, 1, 8, false)] // never dark enough
    public void More_than_three_large_flashes_per_second_are_reported(
        int flashesPerSecond, float darkLevel, float brightLevel, int cellsPerSide, bool isReported)
    {
        const int FramesPerSecond = 60;
        var meter = new FlashMeter();
        float[] brightness = new float[FlashMeter.Columns * FlashMeter.Rows];
        var warnings = new List<string?>();

        for (int frame = 0; frame < 3 * FramesPerSecond; frame++)
        {
            // Each flash has a dark half and a bright half.
            int halfFlashes = frame * flashesPerSecond * 2 / FramesPerSecond;
            bool isDark = halfFlashes % 2 == 0;
            for (int row = 0; row < cellsPerSide; row++)
                Array.Fill(brightness, isDark ? darkLevel : brightLevel, row * FlashMeter.Columns, cellsPerSide);
            warnings.Add(meter.FindFlashes(brightness, time: (double)frame / FramesPerSecond));
        }

        Assert.Equal(isReported, warnings.Exists(static warning => warning != null));
    }
}
