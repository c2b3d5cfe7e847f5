using System.Numerics;

namespace Velmira.Tests.Puzzle;

/// <summary>
/// Tests tracing: the player drags across matching pieces to form a chain. On the boards, letters are idols and '.'
/// matches no other piece.
/// </summary>
public sealed class TraceTests
{
    const string Board = """
        aab...
        abb...
        aab..a
        b.a.aa
        bbb...
        """;

    const string NoteCell = "e3";

    const string ColumnOfFive = """
        a.....
        a.....
        a.....
        a.....
        a.....
        """;

    const string TwoMatchingRows = """
        aaaaaa
        aaaaaa
        b.....
        ......
        ......
        """;

    [Theory]
    [InlineData("a1 b1", "", "a chain needs at least three pieces")]
    [InlineData("a1 b1 a2", "a1 a2 b1", "three pieces are enough")]
    [InlineData("a1 b1 c1 c2 a2", "a1 a2 b1", "other idols are skipped")]
    [InlineData("a1 b1 a2 a3 b3 c4", "a1 a2 a3 b1 b3", "the last piece of a long chain becomes a note")]
    [InlineData("a1 b1 a2 a3 a2", "a1 a2 b1", "going back one step removes the last piece")]
    [InlineData("a1 b1 a2 a3 b3 a3 a2", "a1 a2 b1", "going back two steps removes the last two pieces")]
    [InlineData("a1 b1 a2 a1", "a1 a2 b1", "jumping back to an earlier piece changes nothing")]
    [InlineData("a3 a2 b1 e4 f4 f3", "a2 a3 b1", "a touch that leaves the group can't start another chain")]
    [InlineData("d1 a1 b1 a2", "", "only pieces like the first one are added")]
    public void A_trace_joins_adjacent_matching_pieces(string path, string expectedCells, string reason)
    {
        using var stage = new PuzzleStage(Board);

        stage.Trace(path);

        Assert.True(stage.ErasedCells == expectedCells, $"{reason}, but these were erased: {stage.ErasedCells}");
    }

    [Fact]
    public void A_fast_swipe_within_one_frame_traces_every_piece()
    {
        using var stage = new PuzzleStage("""
            aaaaaa
            .....a
            .aaaaa
            .a....
            .aaaaa
            """);
        int matchingCount = stage.BoardText.Count(static piece => piece == 'a');

        // The touch only reports the corners of the path.
        var kind = InputKind.Press;
        foreach (string corner in "a1 f1 f3 b3 b5 f5".Split(' '))
        {
            Input.Enqueue(new InputEvent(kind, 0, PuzzleStage.GetCellCenter(corner)));
            kind = InputKind.Move;
        }

        stage.Host.RunFrames();
        stage.Release();

        Assert.Equal(matchingCount, stage.Board.ErasePieceCnt);
    }

    [Fact]
    public void A_note_tapped_during_a_cutin_can_be_tapped_right_after_it()
    {
        using var stage = CreateStageWithNote();
        var cutin = SceneObject.Find<PazzleCutin>();
        cutin.Play(PazzleCutin.CutinType.SINGLE, 0, null, null);
        // Wait until the cut-in is almost over, so that the two taps are as close together as those of a double tap.
        stage.Host.RunFrames(75);

        stage.Tap(NoteCell);
        Assert.True(cutin.IsPlay());
        stage.Host.RunUntil(() => !cutin.IsPlay(), max: 20);
        stage.Tap(NoteCell);

        Assert.True(stage.Board.IsBombErase());
    }

    [Fact]
    public void A_move_in_the_same_frame_as_the_release_counts()
    {
        using var stage = new PuzzleStage(Board);
        stage.Hold("a1");

        Input.Enqueue(new InputEvent(InputKind.Move, 0, PuzzleStage.GetCellCenter("a3")));
        Input.Enqueue(new InputEvent(InputKind.Release, 0, PuzzleStage.GetCellCenter("b3")));
        stage.Host.RunFrames(2);

        Assert.Equal("a1 a2 a3 b3", stage.ErasedCells);
    }

    [Fact]
    public void A_trace_started_during_a_refill_counts()
    {
        using var stage = new PuzzleStage("""
            ......
            ......
            ......
            ......
            aaabbb
            """);
        stage.Trace("a5 b5 c5");

        stage.Hold("d5 e5 f5");
        Assert.False(stage["d5"].Trace);
        // The board accepts touches again after half a second.
        stage.Host.RunFrames(30);
        Assert.True(stage["d5"].Trace);
        stage.Release();

        Assert.Equal("a5 b5 c5 d5 e5 f5", stage.ErasedCells);
    }

    [Fact]
    public void A_touch_held_on_a_gap_traces_the_next_piece_there()
    {
        using var stage = new PuzzleStage("""
            a.....
            a.....
            a.....
            a.....
            ......
            """);
        stage.Trace("a1 a2 a3 a4");
        // The board accepts touches before the last new piece drops into the top row. All new pieces match.
        stage.Host.RunUntil(() => !stage.Board.IsTouchInvalid);
        Assert.False(stage["a1"].IsActive);

        stage.Hold("a3 a2 a1");
        Assert.False(stage["a1"].Trace);
        stage.Host.RunUntil(() => stage["a1"].IsActive);
        stage.Host.RunFrames(2);
        Assert.True(stage["a1"].Trace);
        Assert.True(stage["a1"].SpriteSelect.Enabled);

        stage.Release();
        Assert.DoesNotContain(stage.Board.MainBlock, static block => block.Trace || block.SpriteLine.Enabled);
    }

    // The refill starts one frame after pieces are erased. The next two tests check that a touch in this frame doesn't
    // trace the old piece in b1, which new pieces couldn't follow.
    [Fact]
    public void A_touch_held_while_a_skill_erases_pieces_traces_the_new_ones()
    {
        using var stage = new PuzzleStage(ColumnOfFive);
        // Erase the last three rows.
        stage.Board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.LINE_X, 2, 3);

        stage.Hold("b1");
        WaitForRefill(stage);
        stage.Move("a1");
        stage.Move("a2");

        Assert.True(stage["b1"].Trace, stage.BoardText);
        Assert.True(stage["a2"].Trace, stage.BoardText);
    }

    [Fact]
    public void A_touch_held_while_a_note_bursts_traces_the_new_pieces()
    {
        using var stage = new PuzzleStage(ColumnOfFive);
        // The last piece becomes a note.
        stage.Trace("a1 a2 a3 a4 a5");
        stage.WaitUntilSettled();
        stage.Tap("a5");

        stage.Hold("b1");
        stage.Host.RunUntil(() => !stage.Board.IsBombErase());
        WaitForRefill(stage);
        stage.Move("a1");
        stage.Move("a2");

        Assert.True(stage["b1"].Trace, stage.BoardText);
        Assert.True(stage["a2"].Trace, stage.BoardText);
    }

    [Fact]
    public void A_guided_piece_loses_its_guide_when_it_becomes_a_present()
    {
        using var stage = new PuzzleStage(Board);
        stage.Hold("a1");
        Assert.True(stage["b1"].SpriteGuide.Enabled);

        stage["b1"].ChangeBlock(PazzleBlock.BlockType.PRESENT, (int)PazzleItem.ItemType.PRESENT_N, 0);

        Assert.False(stage["b1"].SpriteGuide.Enabled);
    }

    [Fact]
    public void A_diagonal_swipe_skips_the_corners_of_other_pieces()
    {
        using var stage = new PuzzleStage("""
            aa....
            aaa...
            ..aa..
            ......
            ......
            """);
        // The swipe passes slightly beside the centers of the cells, so it crosses corners of b1 and c2.
        var offset = new Vector2(8, 8);
        Vector2 start = PuzzleStage.GetCellCenter("a1") + offset, end = PuzzleStage.GetCellCenter("c3") + offset;

        stage.Hold("a1");
        for (int i = 0; i <= 40; i++)
        {
            Input.Enqueue(new InputEvent(InputKind.Move, 0, Vector2.Lerp(start, end, i / 40f)));
            stage.Host.RunFrames();
        }

        stage.Release();

        Assert.Equal("a1 b2 c3", stage.ErasedCells);
    }

    [Fact]
    public void Touching_between_two_pieces_selects_neither()
    {
        using var stage = new PuzzleStage(Board);

        Input.Enqueue(new InputEvent(InputKind.Press, 0, GetMiddle("a1", "b1")));
        stage.Host.RunFrames();

        Assert.False(stage.Board.IsTouchBlock());
    }

    [Fact]
    public void A_double_tap_on_the_button_that_ends_the_pause_triggers_no_note_behind_it()
    {
        using var stage = CreateStageWithNote();
        PauseAndContinue(stage);

        stage.Tap(NoteCell);
        Assert.False(stage.Board.IsBombErase(), "The second tap triggered the note.");

        // A later tap works.
        stage.Host.RunFrames(60);
        stage.Tap(NoteCell);
        Assert.True(stage.Board.IsBombErase());
    }

    [Fact]
    public void A_chain_right_after_a_pause_counts()
    {
        using var stage = new PuzzleStage("""
            ......
            ......
            .....b
            .....b
            .....b
            """);
        PauseAndContinue(stage);

        // The chain starts where the button was, so this looks like a double tap.
        stage.Trace("f3 f4 f5");

        Assert.Equal("f3 f4 f5", stage.ErasedCells);
    }

    [Fact]
    public void A_trace_shows_its_line_and_marks_the_pieces_that_can_follow()
    {
        using var stage = new PuzzleStage(TwoMatchingRows);

        stage.Hold("a1 b1 c1 d1");
        Assert.True(stage["a1"].SpriteLine.Enabled);
        Assert.True(stage["f2"].SpriteGuide.Enabled);
        Assert.False(stage["a3"].SpriteGuide.Enabled);

        stage.Release();
        Assert.All(stage.Board.MainBlock, static block => Assert.False(block.SpriteLine.Enabled));
        Assert.All(stage.Board.MainBlock, static block => Assert.False(block.SpriteGuide.Enabled));
    }

    [Fact]
    public void The_background_of_a_trace_shows_the_rank_of_the_note_it_would_create()
    {
        const int Plain = 0, Silver = 1, Gold = 2, Rainbow = 3;
        using var stage = new PuzzleStage(TwoMatchingRows);
        var background = stage["a1"].SpriteTraceBg;

        stage.Hold("a1 b1 c1 d1");
        Assert.False(background.Enabled);
        (string Cell, int Rank)[] nextSteps =
            [("e1", Plain), ("f1", Plain), ("f2", Silver), ("e2", Silver), ("d2", Gold), ("c2", Gold), ("b2", Rainbow)];
        foreach (var (cell, rank) in nextSteps)
        {
            stage.Move(cell);
            Assert.True(background.Enabled);
            Assert.Equal($"trace_bg_{rank}", background.SpriteName);
        }

        stage.Release();
        Assert.All(stage.Board.MainBlock, static block => Assert.False(block.SpriteTraceBg.Enabled));
    }

    /// <summary>Creates a stage with a note in <see cref="NoteCell"/>, which is the end of a long chain.</summary>
    static PuzzleStage CreateStageWithNote()
    {
        var stage = new PuzzleStage("""
            ......
            ......
            aaaaa.
            ......
            ......
            """);
        stage.Trace("a3 b3 c3 d3 e3");
        stage.WaitUntilSettled();
        return stage;
    }

    /// <summary>
    /// Opens the pause window and closes it with its button, which is in front of the note and the cell next to it.
    /// </summary>
    static void PauseAndContinue(PuzzleStage stage)
    {
        stage.Host.Tap("ButtonPause");
        stage.Host.RunFrames(20);
        stage.Host.TapAt(GetMiddle(NoteCell, "f3"));
        stage.Host.RunUntil(static () => !kx_u.GetPause(), 10);
    }

    /// <summary>Waits until new pieces have dropped and can be touched.</summary>
    static void WaitForRefill(PuzzleStage stage) => stage.Host.RunFrames(60);

    static Vector2 GetMiddle(string cell, string otherCell) =>
        (PuzzleStage.GetCellCenter(cell) + PuzzleStage.GetCellCenter(otherCell)) / 2;
}
