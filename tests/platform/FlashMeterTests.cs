namespace Velmira.Tests;

public class FlashMeterTests
{
    [Theory]
    [InlineData(5, 0, 1, 8, true)]
    [InlineData(3, 0, 1, 8, false)]
    [InlineData(5, 0, 1, 4, false)]
    [InlineData(5, 0.4f, 0.48f, 8, false)]
    [InlineData(5, 0.85f, 1, 8, false)]
    public void More_than_three_large_flashes_per_second_are_reported(
        int flashesPerSecond, float darkLevel, float brightLevel, int areaSize, bool isReported)
    {
        var meter = new FlashMeter();
        float[] brightness = new float[FlashMeter.Columns * FlashMeter.Rows];
        var warnings = new List<string?>();
        for (int frame = 0; frame < 180; frame++)
        {
            bool isDark = frame * flashesPerSecond * 2 / 60 % 2 == 0;
            for (int row = 0; row < areaSize; row++)
                Array.Fill(brightness, isDark ? darkLevel : brightLevel, row * FlashMeter.Columns, areaSize);
            warnings.Add(meter.FindFlashes(brightness, frame / 60.0));
        }

        Assert.Equal(isReported, warnings.Exists(static warning => warning != null));
    }
}
