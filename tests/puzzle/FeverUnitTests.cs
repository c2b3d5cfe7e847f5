namespace Velmira.Tests.Puzzle;

public class FeverUnitTests
{
    /// <summary>The digits are the tapped characters. A letter names the unit that the tap completes.</summary>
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
        combo.DebugComboArray =
        [
            .. units.Split(' ').Select(static unit => unit.Split(':')).Select(static unit => new PazzleFeverComboData
            {
                Name = unit[1], Pattern = [.. unit[0].Select(static digit => digit - '0')],
            }),
        ];
        combo.RecvServer();
        combo.SetActive(true);
        Assert.Equal(taps, string.Join(' ', taps.Split(' ').Select(tap => tap[0] + (combo.EntryPattern(tap[0] - '0')?.Name ?? ""))));
    }

    [Theory]
    [InlineData(false, false, 1300)]
    [InlineData(true, false, 1300)]
    [InlineData(false, true, 800)]
    public void A_second_unit_does_not_cancel_the_bonus_of_the_first(bool isFirstBonusFlying, bool endsFever, int expected)
    {
        using var stage = new RunningStage();
        var (host, combo, score) = (stage.Host, SceneObject.Find<PazzleFeverCombo>(), SceneObject.Find<PazzleScore>());
        combo.DebugComboArray = [new() { Name = "ふたり", Bonus = 800, Pattern = [1, 2] }, new() { Name = "べつのふたり", Bonus = 500, Pattern = [3, 4] }];
        combo.RecvServer();
        host.Until(() => !SceneObject.Find<PazzleLocus>().LocusScore.IsPlay());
        int before = score.Score;
        combo.SetActive(true);
        Tap(1);
        Tap(2);
        // Complete the second unit while the first is being shown, or while its bonus is flying.
        if (isFirstBonusFlying)
            host.Until(() => !combo.AnimSuccess.Self.Active);
        else
            host.Frames(20);
        Tap(3);
        Tap(4);
        if (endsFever)
            combo.SetActive(false);
        host.Frames(240);
        Assert.Equal(before + expected, score.Score);

        void Tap(int chara) => combo.EntryBlock(Array.Find(stage.Board.MainBlock, block => block.Data.CharaType == chara)!);
    }
}
