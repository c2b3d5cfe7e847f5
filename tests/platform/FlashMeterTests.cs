namespace Velmira.Tests;

public class FlashMeterTests
{
    [Theory]
    [InlineData(5, 0, 1, 8, true)]
    [InlineData(3, 0, 1, 8, false)]
    [InlineData(5, 0, 1, 4, false)]
    [InlineData(5, 0.4f, 0.48f, 8, false)]
    [InlineData(5, 0.85f, 1, 8, false)]
    public void Large_flashes_are_told_when_more_than_three_come_in_a_second(int aSecond, float dark, float light, int size, bool told)
    {
        var meter = new FlashMeter();
        float[] lights = new float[FlashMeter.Columns * FlashMeter.Rows];
        var warnings = new List<string?>();
        for (int frame = 0; frame < 180; frame++)
        {
            for (int i = 0; i < size * size; i++)
                lights[i / size * FlashMeter.Columns + i % size] = frame * aSecond * 2 / 60 % 2 == 0 ? dark : light;
            warnings.Add(meter.Look(lights, frame / 60.0));
        }
        Assert.Equal(told, warnings.Exists(static warning => warning != null));
    }
}
