namespace Velmira.Tests.Puzzle;

/// <summary>Tests the bonus for tapping all members of a unit during a fever. Letters stand for idols.</summary>
public sealed class FeverUnitTests : IDisposable
{
    readonly PuzzleStage stage = new(newPieces: "abcdefgh");
    readonly PazzleFeverCombo combo = SceneObject.Find<PazzleFeverCombo>();

    public void Dispose() => stage.Dispose();

    [Theory]
    [InlineData("ab", "ab")]
    // The order doesn't matter.
    [InlineData("acb", "abc")]
    // The player starts over by tapping the same idol again, or one without a unit.
    [InlineData("ddef", "def")]
    [InlineData("dehfde", "def")]
    // A single idol isn't a unit.
    [InlineData("gg", null)]
    public void Tapping_all_members_in_succession_completes_their_unit(string taps, string? expectedUnit)
    {
        StartFever("ab", "abc", "def", "g");

        List<string?> completedUnits = [.. taps.Select(Tap)];

        Assert.All(completedUnits.SkipLast(1), Assert.Null);
        Assert.Equal(expectedUnit, completedUnits[^1]);
    }

    [Fact]
    public void A_unit_can_be_completed_again()
    {
        StartFever("abc");
        List<string?> completedUnits = [.. "cababc".Select(Tap)];
        Assert.Equal([null, null, "abc", null, null, "abc"], completedUnits);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_second_unit_does_not_cancel_the_bonus_of_the_first(bool isFirstBonusFlying)
    {
        StartFever("ab", "cd");
        int scoreBefore = stage.Score.Score;

        TapPieces("ab");
        // The bonus is shown for a moment before it flies to the score.
        if (isFirstBonusFlying)
            stage.Host.RunUntil(() => !combo.AnimSuccess.Self.Active);
        else
            stage.Host.RunFrames(20);
        TapPieces("cd");
        WaitForBonuses();

        Assert.Equal(scoreBefore + GetBonus("ab") + GetBonus("cd"), stage.Score.Score);
    }

    [Fact]
    public void A_bonus_still_shown_at_the_end_of_the_fever_is_lost()
    {
        StartFever("ab", "cd");
        int scoreBefore = stage.Score.Score;

        TapPieces("ab");
        stage.Host.RunFrames(20);
        // The second bonus replaces the first one, which now flies to the score.
        TapPieces("cd");
        combo.SetActive(false);
        WaitForBonuses();

        Assert.Equal(scoreBefore + GetBonus("ab"), stage.Score.Score);
    }

    /// <summary>Starts a fever in which the given units can be completed. Their names are their members.</summary>
    void StartFever(params string[] units)
    {
        combo.DebugComboArray = Array.ConvertAll(units, static unit =>
            new PazzleFeverComboData { Name = unit, Bonus = GetBonus(unit), Pattern = [.. unit.Select(GetCharacter)] });
        // Load these units.
        combo.RecvServer();

        stage.SetBoard("""
            abcd..
            ......
            ......
            ......
            ......
            """);
        combo.SetActive(true);
    }

    /// <summary>Returns a different bonus for each unit, so that the score shows which ones were added.</summary>
    static int GetBonus(string unit) => 100 * GetCharacter(unit[0]);

    static int GetCharacter(char idol) => idol - 'a' + 1;

    /// <summary>Taps an idol. Returns the name of the unit that is now complete, or null.</summary>
    string? Tap(char idol) => combo.EntryPattern(GetCharacter(idol))?.Name;

    /// <summary>Taps these idols on the board. Completing a unit also shows its bonus.</summary>
    void TapPieces(string idols)
    {
        foreach (char idol in idols)
            combo.EntryBlock(stage[stage.FindCell(idol)]);
    }

    /// <summary>Waits long enough for all bonuses to reach the score.</summary>
    void WaitForBonuses() => stage.Host.RunFrames(4 * 60);
}
