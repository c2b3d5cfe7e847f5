namespace Velmira.Tests.Puzzle;

public class FeverUnitTests
{
    /// <param name="units">The members and the name of each unit.</param>
    /// <param name="taps">The tapped characters, with the name of the unit if the tap completes one.</param>
    [Theory]
    [InlineData("12:a 123:b", "1 2a")]
    [InlineData("12:a 123:b", "1 3 2b")]
    [InlineData("123:b", "3 1 2b 1 2 3b")]
    [InlineData("123:b", "1 1 2 3b")]
    [InlineData("123:b", "1 2 4 3 1 2b")]
    [InlineData("1:c", "1 1")]
    public void Tapping_all_members_in_succession_completes_a_unit(string units, string taps)
    {
        using var stage = new RunningStage();
        var combo = SceneObject.Find<PazzleFeverCombo>();
        combo.DebugComboArray = [.. units.Split(' ').Select(ParseUnit)];
        combo.RecvServer();
        combo.SetActive(true);

        var results = new List<string>();
        foreach (string tap in taps.Split(' '))
        {
            char character = tap[0];
            var completedUnit = combo.EntryPattern(character - '0');
            results.Add(character + completedUnit?.Name);
        }

        Assert.Equal(taps, string.Join(' ', results));
    }

    [Theory]
    [InlineData(false, false, 1300)]
    [InlineData(true, false, 1300)]
    [InlineData(false, true, 800)]
    public void A_second_unit_does_not_cancel_the_bonus_of_the_first(bool isFirstBonusFlying, bool endsFever, int expectedBonus)
    {
        using var stage = new RunningStage();
        var host = stage.Host;
        var combo = SceneObject.Find<PazzleFeverCombo>();
        var score = SceneObject.Find<PazzleScore>();
        combo.DebugComboArray =
        [
            new() { Name = "ふたり", Bonus = 800, Pattern = [1, 2] },
            new() { Name = "べつのふたり", Bonus = 500, Pattern = [3, 4] },
        ];
        combo.RecvServer();
        host.RunUntil(() => !SceneObject.Find<PazzleLocus>().LocusScore.IsPlay());
        int scoreBefore = score.Score;
        combo.SetActive(true);
        Tap(1);
        Tap(2);
        // Complete the second unit while the first is being shown, or while its bonus is flying.
        if (isFirstBonusFlying)
            host.RunUntil(() => !combo.AnimSuccess.Self.Active);
        else
            host.RunFrames(20);
        Tap(3);
        Tap(4);
        if (endsFever)
            combo.SetActive(false);
        host.RunFrames(240);
        Assert.Equal(scoreBefore + expectedBonus, score.Score);

        void Tap(int character) => combo.EntryBlock(Array.Find(stage.Board.MainBlock, block => block.Data.CharaType == character)!);
    }

    /// <summary>Parses a unit like "12:a", which has the members 1 and 2 and the name "a".</summary>
    static PazzleFeverComboData ParseUnit(string unit)
    {
        string[] parts = unit.Split(':');
        return new() { Name = parts[1], Pattern = [.. parts[0].Select(static digit => digit - '0')] };
    }
}
