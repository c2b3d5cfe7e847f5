namespace Velmira.Tests;

public class CardMathTests
{
    [Theory]
    [InlineData(1, 50, 100)]
    [InlineData(10, 50, 265)]
    [InlineData(50, 50, 1000)]
    [InlineData(60, 50, 1000)]
    [InlineData(1, 1, 1000)]
    public void Power_grows_with_the_level(int level, int maxLevel, int expectedPower) =>
        Assert.Equal(expectedPower, CardMath.GetPower(level, maxLevel, 100, 1000));

    [Theory]
    [InlineData(250, 2, 0)]
    [InlineData(249, 1, 149)]
    [InlineData(99, 0, 99)]
    [InlineData(0, 0, 0)]
    public void Experience_is_spent_on_whole_levels(int exp, int expectedLevels, int expectedRemainder)
    {
        Assert.Equal(expectedLevels, CardMath.GetLevelUp(level: 1, exp: 0, addExp: exp, level => CardMath.GetNeedExp(level, 100), out int remaining));
        Assert.Equal(expectedRemainder, remaining);
    }

    [Fact]
    public void A_level_without_a_cost_is_never_reached() =>
        Assert.Equal(1, CardMath.GetLevelUp(level: 1, exp: 0, addExp: 500, level => level == 2 ? 100 : 0, out _));

    [Fact]
    public void Lesson_experience_is_rounded_down_after_each_bonus()
    {
        int exp = CardMath.GetLessonExp(materialLevel: 1, expPerLevel: 5, sameCharacter: true, sameCharm: true, bonusSame: 1.5f, bonusCharm: 1.5f);
        Assert.Equal(10, exp);
        Assert.Equal([10, 10, 15, 20, 20], Enumerable.Range(0, 5).Select(grade => CardMath.GetLessonExpSuccess(exp, grade)));
    }
}
