namespace Velmira.Tests.Puzzle;

/// <summary>Tests the random selection of new pieces. Letters stand for idols: 'a' is character 1.</summary>
public sealed class LotteryTests
{
    const int CharacterA = 1, CharacterC = 3;

    static PazzleBlockLot Lottery => SceneObject.Find<PazzleBlockLot>();

    [Fact]
    public void Pieces_listed_twice_appear_twice_as_often()
    {
        using var stage = new PuzzleStage(newPieces: "aabc");

        int[] characters = DrawCharacters(4000);

        const int Tolerance = 150;
        Assert.InRange(characters.Count(static character => character == CharacterA), 2000 - Tolerance, 2000 + Tolerance);
        Assert.InRange(characters.Count(static character => character == CharacterC), 1000 - Tolerance, 1000 + Tolerance);
    }

    [Fact]
    public void Excluded_pieces_return_after_a_while()
    {
        using var stage = new PuzzleStage(newPieces: "abcd");

        // One kind always remains.
        Lottery.SetLotInvalid(count: 99, sec: 1, null);
        Assert.Single(DrawCharacters(200).Distinct());

        stage.Host.RunFrames(61);
        Assert.Equal(4, DrawCharacters(200).Distinct().Count());
    }

    [Fact]
    public void A_new_exclusion_ends_the_previous_one()
    {
        using var stage = new PuzzleStage(newPieces: "abcd");
        int endedCount = 0;
        Lottery.SetLotInvalid(count: 2, sec: 1, () => endedCount++);
        Assert.Equal(4 - 2, DrawCharacters(200).Distinct().Count());

        Lottery.SetLotInvalid(count: 1, sec: 1, null);

        // The callback runs for each excluded kind.
        Assert.Equal(2, endedCount);
        Assert.Equal(4 - 1, DrawCharacters(200).Distinct().Count());
    }

    [Fact]
    public void A_skill_replaces_the_new_pieces_for_a_while()
    {
        using var stage = new PuzzleStage(newPieces: "ab");
        int endCount = 0;

        // Unused parameters of the skill are 0.
        Lottery.SetupSubList([0, 7, 0, 8], sec: 1, () => endCount++);
        Assert.Equal([7, 8], DrawCharacters(100).Distinct().Order());

        stage.Host.RunFrames(59);
        Assert.True(Lottery.IsBusySub());
        stage.Host.RunFrames(2);
        Assert.False(Lottery.IsBusySub());
        Assert.Equal(1, endCount);
    }

    [Fact]
    public void A_stage_drama_fills_the_board_with_a_pattern()
    {
        using var stage = new PuzzleStage(newPieces: "abc");

        Lottery.ActiveBlockPattern(1);
        stage.Board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.ALL);
        stage.WaitUntilSettled();

        // In this pattern, each idol fills two columns. It starts with a random idol.
        string[] possibleRows = ["aabbcc", "bbccaa", "ccaabb"];
        string[] rows = stage.BoardText.Split('\n');
        Assert.Contains(rows[0], possibleRows);
        Assert.All(rows, row => Assert.Equal(rows[0], row));
    }

    static int[] DrawCharacters(int count) => [.. Enumerable.Range(0, count).Select(static _ => Lottery.LotBlock().CharaType)];
}
