using BlockType = Velmira.PazzleBlock.BlockType;
using ItemType = Velmira.PazzleItem.ItemType;
using Pattern = Velmira.PazzleBlockRoot.AutoErasePattern;

namespace Velmira.Tests.Puzzle;

/// <summary>
/// Tests erasing pieces and refilling the board. On the boards, letters are idols, '.' matches no other piece and '+'
/// is a new piece.
/// </summary>
public sealed class BoardTests
{
    const string NoMatches = """
        ......
        ......
        ......
        ......
        ......
        """;

    const string OneChain = """
        ......
        .aa...
        ..a...
        ......
        ......
        """;

    [Fact]
    public void Pieces_above_an_erased_chain_fall()
    {
        using var stage = new PuzzleStage("""
            aabc..
            ..ac..
            ...a..
            ......
            ......
            """);

        stage.Trace("a1 b1 c2 d3");
        Assert.Equal("a1 b1 c2 d3", stage.ErasedCells);
        Assert.Equal(4, stage.Board.ErasePieceCnt);
        stage.WaitUntilSettled();

        Assert.Equal("""
            ++++..
            ..bc..
            ...c..
            ......
            ......
            """, stage.BoardText);
    }

    [Fact]
    public void New_pieces_fill_the_gaps_from_the_bottom_up()
    {
        using var stage = new PuzzleStage("""
            a.....
            a.....
            a.....
            ......
            ......
            """);

        stage.Trace("a1 a2 a3");
        var contents = new List<string>();
        for (int frame = 0; frame < 60; frame++)
        {
            contents.Add(stage.GetPieces("a1 a2 a3"));
            stage.Host.RunFrames();
        }

        Assert.Equal(["  +", " ++", "+++"], contents.Distinct());
    }

    [Fact]
    public void New_pieces_are_dim_until_they_land()
    {
        const float DimAlpha = 0.25f;
        using var stage = new PuzzleStage(NoMatches);

        EraseAllAndWaitForFirstPieces();
        Assert.All(GetFacesOnBoard(), static face => Assert.Equal(DimAlpha, face.Alpha));

        // The new pieces are erased while they are dim. This must not make the next ones even darker.
        EraseAllAndWaitForFirstPieces();
        Assert.All(GetFacesOnBoard(), static face => Assert.Equal(DimAlpha, face.Alpha));

        stage.Host.RunFrames(120);
        Assert.Equal(stage.Board.MainBlock.Length, GetFacesOnBoard().Count());
        Assert.All(GetFacesOnBoard(), static face => Assert.Equal(1, face.Alpha));

        void EraseAllAndWaitForFirstPieces()
        {
            stage.Board.PlayAutoErase(Pattern.ALL);
            stage.Host.RunFrames(20);
        }

        IEnumerable<Sprite> GetFacesOnBoard()
        {
            var pieces = stage.Board.MainBlock.Where(static block => block.IsActive);
            return pieces.Select(static block => block.SpriteChara).Where(static face => face.Enabled);
        }
    }

    [Theory]
    [InlineData(60)]
    [InlineData(20)]
    public void Landing_pieces_bounce_equally_at_any_frame_rate(int framesPerSecond)
    {
        const int BounceDepth = 15;
        using var stage = new PuzzleStage();
        var board = stage.Board;
        float bottomRowY = board.GetCellY(board.BlockLineY - 1);
        float lowestY = bottomRowY;

        board.PlayAutoErase(Pattern.ALL);
        for (int frame = 0; frame < 3 * framesPerSecond; frame++)
        {
            stage.Host.Step(1f / framesPerSecond);
            lowestY = Math.Min(lowestY, board.MainBlock.Min(static block => block.Self.Position.Y));
        }

        // For a moment, the pieces are below their cells.
        Assert.Equal(BounceDepth, bottomRowY - lowestY, tolerance: 1);
        Assert.All(board.MainBlock, block => Assert.Equal(board.GetCellY(block.Py), block.Self.Position.Y));
    }

    /// <param name="param0">Depends on the pattern. See <see cref="PazzleBlockRoot.m_auto_param_0"/>.</param>
    /// <param name="expectedBoard">The rows of the board, separated by slashes. Spaces are erased pieces.</param>
    [Theory]
    // Two rows, starting with row 1.
    [InlineData(Pattern.LINE_X, 1, 2, "....../      /      /....../......")]
    // Three columns, starting with the last one. The others would be outside the board.
    [InlineData(Pattern.LINE_Y, 5, 3, "..... /..... /..... /..... /..... ")]
    // One row and one column.
    [InlineData(Pattern.CROSS, 1, 1, "... ../... ../      /... ../... ..")]
    // Three by three pieces.
    [InlineData(Pattern.SQUARE, 3, 3, "....../..   ./..   ./..   ./......")]
    // One by nine pieces, which is more than the height of the board.
    [InlineData(Pattern.SQUARE, 1, 9, "... ../... ../... ../... ../... ..")]
    // More pieces than there are.
    [InlineData(Pattern.RANDOM, 99, 0, "      /      /      /      /      ")]
    [InlineData(Pattern.ALL, 0, 0, "      /      /      /      /      ")]
    public void Each_pattern_erases_its_area_and_scores_for_each_piece(Pattern pattern, int param0, int param1, string expectedBoard)
    {
        const int PointsPerPiece = 100;
        using var stage = new PuzzleStage(NoMatches);
        int scoreBefore = stage.Score.Score;

        stage.Board.PlayAutoErase(pattern, param0, param1);
        stage.Host.RunFrames();

        Assert.Equal(expectedBoard.Replace('/', '\n'), stage.BoardText);
        int erasedCount = expectedBoard.Count(static piece => piece == ' ');
        Assert.Equal(PointsPerPiece * erasedCount, stage.Score.Score - scoreBefore);
    }

    [Fact]
    public void An_area_waiting_to_be_erased_is_not_replaced_by_another()
    {
        using var stage = new PuzzleStage(NoMatches);

        stage.Board.PlayAutoErase(Pattern.LINE_X, 0, 1);
        stage.Board.PlayAutoErase(Pattern.ALL);
        stage.Host.RunFrames();

        Assert.Equal("a1 b1 c1 d1 e1 f1", stage.ErasedCells);
    }

    [Fact]
    public void Erasing_an_area_keeps_notes_presents_and_the_stage_drama()
    {
        const string StageDramaNotesAndPresents = "MNNPPPP";
        using var stage = new PuzzleStage("""
            .....P
            .....P
            .....P
            .....P
            ......
            """);
        stage.Board.ChangeBlockBomb(2, is_add_skill: false);
        stage.Board.ReqBlockMdBorn();
        stage.Host.RunFrames();
        Assert.Equal(StageDramaNotesAndPresents, stage.SpecialPieces);

        stage.Board.PlayAutoErase(Pattern.ALL);
        stage.Host.RunFrames();

        Assert.Equal(StageDramaNotesAndPresents, stage.SpecialPieces);
    }

    [Fact]
    public void Presents_at_the_bottom_leave_the_board_and_are_collected()
    {
        using var stage = new PuzzleStage("""
            ......
            P.....
            P.....
            a.....
            aa....
            """);
        var items = SceneObject.Find<PazzleItem>();
        // The presents contain the first two rewards of the stage.
        stage["a2"].SetItemBox(new(ItemType.PRESENT_N, num: 0));
        stage["a3"].SetItemBox(new(ItemType.PRESENT_S, num: 1));

        stage.Trace("a4 a5 b5");
        stage.WaitUntilSettled();
        stage.Host.RunUntil(() => items.GetPresentArray().Length == 2);

        Assert.Equal([0, 1], items.GetPresentNumArray().Order());
        Assert.Equal("""
            ++....
            +.....
            +.....
            +.....
            ......
            """, stage.BoardText);
    }

    [Fact]
    public void Presents_and_notes_above_the_board_survive_a_refill()
    {
        using var stage = new PuzzleStage("""
            aaaaaa
            aaaaaa
            aaaaaa
            aaaaaa
            ......
            """);

        // The last piece of this chain becomes a note. The others wait above the board to drop again.
        stage.Trace("a1 b1 c1 d1 e1 f1 f2 e2 d2 c2 b2 a2 a3 b3 c3 d3 e3 f3 f4 e4 d4 c4 b4 a4");
        // Meanwhile, skills turn the waiting piece from a1 into a present and create three more notes.
        stage["a1"].ChangeBlock(BlockType.PRESENT, (int)ItemType.PRESENT_N, 0);
        stage.Board.ChangeBlockBomb(3, is_add_skill: false);
        // Erasing the last row starts another refill.
        stage.Board.PlayAutoErase(Pattern.LINE_X, 4, 1);
        stage.WaitUntilSettled();

        Assert.Equal("NNNNP", stage.SpecialPieces);
        // Four notes can start a fever, so a glowing object replaces each one. It must survive the refill, too.
        var notes = stage.Board.MainBlock.Where(static block => block.Data.Type == BlockType.BOMB);
        Assert.All(notes, static note => Assert.NotNull(note.OverrideObj));
    }

    [Fact]
    public void A_refilled_board_without_a_chain_gets_one()
    {
        // With this many kinds, the new pieces don't match each other.
        using var stage = new PuzzleStage("""
            aaa...
            ......
            ......
            ......
            ......
            """, newPieces: "bcdefghijklmnopqrstuvwxyz");

        stage.Trace("a1 b1 c1");
        stage.WaitUntilSettled();

        // A hint marks the chain.
        stage.Host.RunUntil(() => stage.HintedCells != "");
        Assert.True(stage.HintedCells.Split(' ').Length >= 3, stage.HintedCells);
    }

    [Fact]
    public void A_branched_group_does_not_count_as_a_chain()
    {
        // The a's are connected, but a trace can't pass b2 twice. So it can only connect three of them.
        using var stage = new PuzzleStage("""
            a.a...
            .a....
            .a....
            .....h
            ...hhh
            """, newPieces: "bcdefg");
        stage.Board.ChangeEraseMin(4);

        // Erase the only chain of four, so that the refilled board needs another.
        stage.Trace("d5 e5 f5 f4");
        stage.WaitUntilSettled();

        // The board must have created a chain of four, which is marked by a hint.
        stage.Host.RunUntil(() => stage.HintedCells != "");
        PazzleBlock[] hintedPieces = [.. stage.HintedCells.Split(' ').Select(cell => stage[cell])];
        Assert.True(HasChainOfFour(hintedPieces), stage.BoardText);
    }

    [Fact]
    public void A_hint_appears_three_seconds_after_the_last_touch()
    {
        const int FramesUntilHint = 3 * 60;
        using var stage = new PuzzleStage(OneChain);

        stage.Trace("f1");
        stage.Host.RunFrames(FramesUntilHint - 1);
        Assert.Equal("", stage.HintedCells);

        stage.Host.RunFrames(2);
        Assert.Equal("b2 c2 c3", stage.HintedCells);
    }

    [Fact]
    public void A_hint_disappears_at_a_touch()
    {
        using var stage = new PuzzleStage(OneChain);
        stage.Host.RunUntil(() => stage.HintedCells != "");

        stage.Hold("f1");

        Assert.Equal("", stage.HintedCells);
    }

    [Fact]
    public void A_hint_disappears_when_its_chain_is_broken_and_returns_when_it_is_restored()
    {
        using var stage = new PuzzleStage(OneChain);
        stage.Host.RunUntil(() => stage.HintedCells != "");

        stage["c2"].ChangeBlock(BlockType.MD, 0, 0);
        Assert.Equal("", stage.HintedCells);

        stage.SetBoard(OneChain);
        stage.Host.RunFrames(3 * 60);
        Assert.Equal("b2 c2 c3", stage.HintedCells);
    }

    [Fact]
    public void A_supporters_present_drops_with_the_top_row()
    {
        using var stage = new PuzzleStage("""
            aaa...
            ......
            ......
            ......
            ......
            """);
        var banner = SceneObject.Find<PazzleTelop>();
        banner.PlayFriendTelop(0);
        // The present can be taken as soon as the banner has moved in.
        stage.Host.RunFrames(40);

        stage.Trace("a1 b1 c1");
        stage.WaitUntilSettled();

        // One of the three new pieces is the present.
        Assert.Equal("++P", string.Concat(stage.GetPieces("a1 b1 c1").Order()));
    }

    /// <summary>Returns whether a trace can connect four of the pieces.</summary>
    static bool HasChainOfFour(PazzleBlock[] pieces)
    {
        var chains =
            from first in pieces
            from second in pieces
            from third in pieces
            from fourth in pieces
            where AreAdjacent(first, second) && AreAdjacent(second, third) && AreAdjacent(third, fourth)
            where first != third && first != fourth && second != fourth
            select first;
        return chains.Any();
    }

    static bool AreAdjacent(PazzleBlock a, PazzleBlock b) => a != b && Math.Abs(a.Px - b.Px) <= 1 && Math.Abs(a.Py - b.Py) <= 1;
}
