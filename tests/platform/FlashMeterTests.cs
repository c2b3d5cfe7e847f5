namespace Velmira.Tests;

public class FlashMeterTests
{
    [Theory]
    [InlineData(5, 0, 1, 8, true)]
    [InlineData(3, 0, 1, 8, false)]
    [InlineData(5, 0, 1, 4, false)]
    [InlineData(5, 0.4f, 0.48f, 8, false)]
    [InlineData(5, 0.85f, 1, 8, false)]
    public void More_than_three_large_flashes_per_second_are_reported(int perSecond, float dark, float light, int size, bool reported)
    {
        var meter = new FlashMeter();
        float[] lights = new float[FlashMeter.Columns * FlashMeter.Rows];
        var warnings = new List<string?>();
        for (int frame = 0; frame < 180; frame++)
        {
            for (int i = 0; i < size * size; i++)
                lights[i / size * FlashMeter.Columns + i % size] = frame * perSecond * 2 / 60 % 2 == 0 ? dark : light;
            warnings.Add(meter.FindFlashes(lights, frame / 60.0));
        }
        Assert.Equal(reported, warnings.Exists(static warning => warning != null));
    }
}
