namespace Velmira.Tests.Puzzle;

/// <summary>Random pieces, exclusions and patterns.</summary>
public sealed class LotteryTests
{
    [Fact]
    public void Pieces_listed_twice_appear_twice_as_often()
    {
        using var stage = new PuzzleStage("", "aabc");
        var lot = SceneObject.Find<PazzleBlockLot>();
        int[] drawn = [.. Enumerable.Range(0, 4000).Select(_ => lot.LotBlock(0, 0).CharaType)];
        Assert.InRange(drawn.Count(static idol => idol == 1), 1850, 2150);
        Assert.InRange(drawn.Count(static idol => idol == 3), 850, 1150);
    }

    [Fact]
    public void Excluded_pieces_return_after_a_while()
    {
        using var stage = new PuzzleStage("", "abcd");
        var lot = SceneObject.Find<PazzleBlockLot>();
        var ended = new List<string>();
        lot.SetLotInvalid(2, 1, () => ended.Add("first"));
        Assert.Equal(2, CountKinds());
        lot.SetLotInvalid(99, 1, () => ended.Add("second"));
        Assert.Equal(["first", "first"], ended);
        Assert.Equal(1, CountKinds());
        stage.Host.Frames(61);
        Assert.Equal(4, CountKinds());

        int CountKinds() => Enumerable.Range(0, 200).Select(_ => lot.LotBlock(0, 0).CharaType).Distinct().Count();
    }

    [Fact]
    public void A_skill_replaces_the_new_pieces_for_a_while()
    {
        using var stage = new PuzzleStage("", "ab");
        var lot = SceneObject.Find<PazzleBlockLot>();
        int ended = 0;
        lot.SetupSubList([0, 7, 0, 8], 1, () => ended++);
        Assert.Equal([7, 8], Enumerable.Range(0, 100).Select(_ => lot.LotBlock(0, 0).CharaType).Distinct().Order());
        stage.Host.Frames(59);
        Assert.True(lot.IsBusySub());
        stage.Host.Frames(2);
        Assert.Equal((false, 1), (lot.IsBusySub(), ended));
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
        Assert.True(row[0] == row[1] && row[2] == row[3] && row[4] == row[5] && row.Distinct().Count() == 3, row);
    }
}
