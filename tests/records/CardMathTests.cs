namespace Velmira.Tests;

public class CardMathTests
{
    [Theory]
    [InlineData(1, 50, 100)]
    [InlineData(10, 50, 265)]
    [InlineData(50, 50, 1000)]
    [InlineData(60, 50, 1000)]
    [InlineData(1, 1, 1000)]
    public void Like_points_grow_with_the_level(int level, int cap, int expected) =>
        Assert.Equal(expected, CardMath.GetPower(level, cap, 100, 1000));

    [Theory]
    [InlineData(250, 2, 0)]
    [InlineData(249, 1, 149)]
    [InlineData(99, 0, 99)]
    [InlineData(0, 0, 0)]
    public void Experience_is_spent_on_whole_levels(int exp, int levels, int rest)
    {
        Assert.Equal(levels, CardMath.GetLevelUp(1, 0, exp, lv => CardMath.GetNeedExp(lv, 100), out int left));
        Assert.Equal(rest, left);
    }

    [Fact]
    public void A_level_without_a_cost_is_never_reached() =>
        Assert.Equal(1, CardMath.GetLevelUp(1, 0, 500, lv => lv == 2 ? 100 : 0, out _));

    [Fact]
    public void Lesson_experience_is_rounded_down_after_each_bonus()
    {
        int exp = CardMath.GetLessonExp(1, 5, true, true, 1.5f, 1.5f);
        Assert.Equal(10, exp);
        Assert.Equal([10, 10, 15, 20, 20], Enumerable.Range(0, 5).Select(grade => CardMath.GetLessonExpSuccess(exp, grade)));
    }
}
