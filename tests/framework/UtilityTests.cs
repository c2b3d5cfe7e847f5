using kxpackage;

namespace Velmira.Tests.Framework;

public class UtilityTests
{
    [Fact]
    public void Clamp_checks_the_maximum_first() => Assert.Equal(0, kx_u.Clampi(5, min: 10, max: 0));

    [Fact]
    public void Numbers_outside_a_range_wrap_around()
    {
        Assert.Equal(2, kx_u.Repeat(12, min: 0, max: 9));
        Assert.Equal(9, kx_u.Repeat(-1, min: 0, max: 9));
        Assert.Equal(9, kx_u.Repeat(-11, min: 0, max: 9));

        // This range is empty.
        Assert.Equal(0, kx_u.Repeat(5, min: 0, max: -1));
    }

    [Fact]
    public void Numbers_are_rounded_to_tens_or_hundreds()
    {
        Assert.Equal(10, kx_u.Round(14));
        Assert.Equal(20, kx_u.Round(15));
        Assert.Equal(1200, kx_u.Round(1249, 100));
        Assert.Equal(1300, kx_u.Round(1250, 100));
    }

    [Fact]
    public void Negative_numbers_are_rounded_toward_zero() => Assert.Equal(-10, kx_u.Round(-16));

    [Fact]
    public void Fractions_are_rounded_up()
    {
        Assert.Equal(3, kx_u.RevalueFloat(2.1f));
        Assert.Equal(-1, kx_u.RevalueFloat(-1.5f));
        Assert.Equal(3, kx_u.RevalueFloat(3));
    }

    [Fact]
    public void Seconds_are_formatted_as_minutes_and_seconds()
    {
        kx_u.GetTimeString(out string time, 125);
        Assert.Equal("02 : 05", time);
    }

    [Fact]
    public void Sorting_leaves_the_rest_of_the_array_unchanged()
    {
        int[] table = [3, 1, 2, 0];

        kx_u.Sort(table, max: 3, upper: true);
        Assert.Equal([1, 2, 3, 0], table);

        kx_u.Sort(table, max: 3, upper: false);
        Assert.Equal([3, 2, 1, 0], table);
    }

    [Fact]
    public void Random_numbers_include_both_bounds_and_repeat_with_the_same_seed()
    {
        kx_u.InitRand(7);
        int[] numbers = GetRandomNumbers();
        Assert.Equal([1, 2, 3], numbers.Distinct().Order());
        Assert.Equal(numbers[^1], kx_u.GetRandStore());

        kx_u.InitRand(7);
        Assert.Equal(numbers, GetRandomNumbers());

        static int[] GetRandomNumbers() => [.. Enumerable.Range(0, 100).Select(static _ => kx_u.Rand(1, 3))];
    }

    /// <summary>After an overflow, the result would always be the minimum.</summary>
    [Fact]
    public void Random_numbers_can_have_the_largest_integer_as_a_bound()
    {
        Assert.NotEqual(0, kx_u.Rand(0, int.MaxValue));
        Assert.NotEqual(int.MinValue, kx_u.Rand(int.MinValue, int.MaxValue));
    }

    [Fact]
    public void Approaching_a_value_never_overshoots()
    {
        // The sign of the speed doesn't matter.
        const float Speed = -0.4f;
        float value = 0;
        Assert.False(kx_u.ApproachValue(ref value, 1, Speed));
        Assert.False(kx_u.ApproachValue(ref value, 1, Speed));

        Assert.True(kx_u.ApproachValue(ref value, 1, Speed));
        Assert.Equal(1, value);
    }

    /// <summary>The hue is in degrees. Saturation and value range from 0 to 255.</summary>
    [Fact]
    public void Colors_have_hue_saturation_and_value()
    {
        var green = new Color(0, 1, 0);
        Assert.Equal(120, green.h());

        var gray = new Color(0.5f, 0.5f, 0.5f);
        Assert.Equal(0, gray.h());

        var darkRed = new Color(0.5f, 0.25f, 0.25f);
        Assert.Equal(127, darkRed.s());
        Assert.Equal(127, darkRed.v());
    }

    [Fact]
    public void Color_keeps_its_hue()
    {
        foreach (int hue in (int[])[0, 60, 120, 180, 240, 300])
            Assert.Equal(hue, ColorHSV.FromHsv(hue, 200, 255).h());
    }

    [Fact]
    public void Integer_hue_is_wrapped_and_saturation_is_clamped()
    {
        Assert.Equal(330, ColorHSV.FromHsv(-30, 255, 255).h());
        Assert.Equal(ColorHSV.FromHsv(0, 255, 255), ColorHSV.FromHsv(0, 300, 255));
    }

    [Fact]
    public void Fractional_hue_outside_the_color_wheel_is_an_error() =>
        Assert.Throws<ArgumentOutOfRangeException>(() => ColorHSV.FromHsv(361f, 1, 1));

    /// <summary>An empty part adds a second slash. Only one leading slash is removed from each part.</summary>
    [Theory]
    [InlineData("base/user/profile", "base/", "/user/", "profile")]
    [InlineData("a/b/c", "a", "b", "c")]
    [InlineData("a//b", "a", "//b")]
    [InlineData("a//b", "a", "", "b")]
    [InlineData("a//b", "a", "/", "b")]
    public void Paths_are_joined_with_one_slash(string expected, params string[] parts) =>
        Assert.Equal(expected, StringHelper.JoinPath(parts));

    [Fact]
    public void Log_keeps_the_last_six_debug_lines()
    {
        for (int i = 1; i <= 7; i++)
            LogHelper.Debug("line {0}", i);

        Assert.Equal("line 2\nline 3\nline 4\nline 5\nline 6\nline 7", LogHelper.getDebugLogs());
    }
}
