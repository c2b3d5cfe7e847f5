using net;

namespace Velmira.Tests;

public class CardMathTests
{
    [Theory]
    [InlineData(1, 10, 100)]
    [InlineData(2, 10, 200)]
    [InlineData(10, 10, 1000)]
    [InlineData(11, 10, 1000)]
    // Each level adds 18.37, so level 10 has 265.3.
    [InlineData(10, 50, 265)]
    // A card with a single level always has its full power.
    [InlineData(1, 1, 1000)]
    public void Power_grows_evenly_from_the_first_to_the_highest_level(int level, int maxLevel, int expectedPower)
    {
        int power = CardMath.GetPower(level, maxLevel, min: 100, max: 1000);

        Assert.Equal(expectedPower, power);
    }

    /// <summary>The card is at level 1. Level 2 needs 100 points of experience, and level 3 another 150.</summary>
    [Theory]
    [InlineData(100 + 150, 2, 0)]
    [InlineData(100 + 149, 1, 149)]
    [InlineData(99, 0, 99)]
    [InlineData(0, 0, 0)]
    public void Experience_is_spent_on_whole_levels(int exp, int expectedLevels, int expectedRemainder)
    {
        int levels = CardMath.GetLevelUp(level: 1, exp: 0, addExp: exp, level => CardMath.GetNeedExp(level, baseExp: 100), out int remainder);

        Assert.Equal(expectedLevels, levels);
        Assert.Equal(expectedRemainder, remainder);
    }

    [Fact]
    public void Card_stops_below_an_unreachable_level()
    {
        int levels = CardMath.GetLevelUp(level: 1, exp: 0, addExp: 500, GetNeededExp, out _);

        Assert.Equal(1, levels);

        static int GetNeededExp(int level) => level == 2 ? 100 : CardMath.UnreachableExp;
    }

    [Fact]
    public void Lesson_experience_is_rounded_down_after_each_bonus()
    {
        int exp = CardMath.GetLessonExp(materialLevel: 1, expPerLevel: 5, sameCharacter: true, sameCharm: true, bonusSame: 1.5f, bonusCharm: 1.5f);

        // The first bonus increases 5 to 7.5, which is rounded down to 7. The second one increases 7 to 10.5.
        Assert.Equal(10, exp);
    }

    [Theory]
    [InlineData(LessonGrade.Normal - 1, 10)]
    [InlineData(LessonGrade.Normal, 10)]
    [InlineData(LessonGrade.VeryGood, 15)]
    [InlineData(LessonGrade.Great, 20)]
    [InlineData(LessonGrade.Great + 1, 20)]
    public void Better_lesson_gives_more_experience(int grade, int expectedExp) =>
        Assert.Equal(expectedExp, CardMath.GetLessonExpSuccess(exp: 10, grade));
}
