namespace Velmira.Tests.Puzzle;

/// <summary>Tests the random selection of new pieces.</summary>
public sealed class LotteryTests
{
    [Fact]
    public void Pieces_listed_twice_appear_twice_as_often()
    {
        using var stage = new PuzzleStage("", "aabc");
        var lottery = SceneObject.Find<PazzleBlockLot>();
        int[] drawnCharacters = [.. Enumerable.Range(0, 4000).Select(_ => lottery.LotBlock(0, 0).CharaType)];
        Assert.InRange(drawnCharacters.Count(static character => character == 1), 1850, 2150);
        Assert.InRange(drawnCharacters.Count(static character => character == 3), 850, 1150);
    }

    [Fact]
    public void Excluded_pieces_return_after_a_while()
    {
        using var stage = new PuzzleStage("", "abcd");
        var lottery = SceneObject.Find<PazzleBlockLot>();
        var endedExclusions = new List<string>();
        lottery.SetLotInvalid(2, 1, () => endedExclusions.Add("first"));
        Assert.Equal(2, CountDrawnCharacters());
        lottery.SetLotInvalid(99, 1, () => endedExclusions.Add("second"));
        Assert.Equal(["first", "first"], endedExclusions);
        Assert.Equal(1, CountDrawnCharacters());
        stage.Host.RunFrames(61);
        Assert.Equal(4, CountDrawnCharacters());

        int CountDrawnCharacters() => Enumerable.Range(0, 200).Select(_ => lottery.LotBlock(0, 0).CharaType).Distinct().Count();
    }

    [Fact]
    public void A_skill_replaces_the_new_pieces_for_a_while()
    {
        using var stage = new PuzzleStage("", "ab");
        var lottery = SceneObject.Find<PazzleBlockLot>();
        int endCount = 0;
        lottery.SetupSubList([0, 7, 0, 8], 1, () => endCount++);
        Assert.Equal([7, 8], Enumerable.Range(0, 100).Select(_ => lottery.LotBlock(0, 0).CharaType).Distinct().Order());
        stage.Host.RunFrames(59);
        Assert.True(lottery.IsBusySub());
        stage.Host.RunFrames(2);
        Assert.False(lottery.IsBusySub());
        Assert.Equal(1, endCount);
    }

    [Fact]
    public void A_stage_drama_fills_the_board_with_a_pattern()
    {
        using var stage = new PuzzleStage("", "abc");
        SceneObject.Find<PazzleBlockLot>().ActiveBlockPattern(1);
        stage.Board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.ALL, 0, 0);
        stage.WaitUntilSettled();
        string row = stage.BoardText[..6];
        Assert.Equal(string.Join('\n', Enumerable.Repeat(row, 5)), stage.BoardText);
        bool hasThreePairs = row[0] == row[1] && row[2] == row[3] && row[4] == row[5] && row.Distinct().Count() == 3;
        Assert.True(hasThreePairs, row);
    }
}
