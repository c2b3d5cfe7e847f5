using System.Numerics;

namespace Velmira.Tests.Puzzle;

public sealed class TraceTests
{
    const string Board = """
        aab...
        abb...
        aab..a
        b.a.aa
        bbb...
        """;

    [Theory]
    [InlineData("a1 b1", "", "a chain needs at least three pieces")]
    [InlineData("a1 b1 a2", "a1 a2 b1", "")]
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
        stage.Host.RunFrames();
        // The complete swipe happens in one frame.
        var kind = InputKind.Press;
        foreach (string corner in "a1 f1 f3 b3 b5 f5".Split(' '))
        {
            Input.Enqueue(new InputEvent(kind, 0, PuzzleStage.GetCellCenter(corner)));
            kind = InputKind.Move;
        }

        stage.Host.RunFrames();
        stage.Release();
        Assert.Equal(18, stage.Board.ErasePieceCnt);
    }

    [Fact]
    public void A_note_tapped_during_a_cutin_can_be_tapped_right_after_it()
    {
        using var stage = new PuzzleStage("""
            ......
            ......
            aaaaa.
            ......
            ......
            """);
        stage.Trace("a3 b3 c3 d3 e3");
        stage.WaitUntilSettled();
        var cutin = SceneObject.Find<PazzleCutin>();
        cutin.Play(PazzleCutin.CutinType.SINGLE, 0, null, null);
        stage.Host.RunFrames(75);
        stage.Tap("e3");
        Assert.True(cutin.IsPlay());
        stage.Host.RunUntil(() => !cutin.IsPlay());
        stage.Tap("e3");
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
        Assert.Equal("a5 b5 c5", stage.ErasedCells);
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
            .z....
            """);
        stage.Trace("a1 a2 a3 a4");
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

    /// <summary>Pieces that a note or a skill has erased can still be touched for one frame.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_touch_held_during_a_refill_traces_the_new_pieces(bool isErasedBySkill)
    {
        using var stage = new PuzzleStage("""
            a.....
            a.....
            a.....
            a.....
            a.....
            """);
        if (isErasedBySkill)
        {
            stage.Board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.LINE_X, 2, 3);
            stage.Hold("b1");
        }
        else
        {
            stage.Trace("a1 a2 a3 a4 a5");
            stage.WaitUntilSettled();
            stage.Tap("a5");
            stage.Hold("b1");
            stage.Host.RunUntil(() => !stage.Board.IsBombErase());
        }

        stage.Host.RunFrames(60);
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
        // The swipe passes slightly beside the centers of the cells.
        var offset = new Vector2(8, 8);
        stage.Hold("a1");
        for (int i = 0; i <= 40; i++)
        {
            var pixel = Vector2.Lerp(PuzzleStage.GetCellCenter("a1"), PuzzleStage.GetCellCenter("d4"), i / 60f);
            Input.Enqueue(new InputEvent(InputKind.Move, 0, pixel + offset));
            stage.Host.RunFrames();
        }

        stage.Release();
        Assert.Equal("a1 b2 c3", stage.ErasedCells);
    }

    [Fact]
    public void Touching_between_two_pieces_selects_neither()
    {
        using var stage = new PuzzleStage(Board);
        var middle = (PuzzleStage.GetCellCenter("a1") + PuzzleStage.GetCellCenter("b1")) / 2;
        Input.Enqueue(new InputEvent(InputKind.Press, 0, middle));
        stage.Host.RunFrames();
        Assert.False(stage.Board.IsTouchBlock());
    }

    [Fact]
    public void After_a_pause_chains_count_immediately_but_a_double_tap_triggers_no_note()
    {
        using var stage = new PuzzleStage("""
            ......
            ......
            aaaaab
            .....b
            .....b
            """);
        stage.Trace("a3 b3 c3 d3 e3");
        stage.WaitUntilSettled();
        stage.Host.Tap("ButtonPause");
        stage.Host.RunFrames(20);
        // The close button is on top of the note and the first piece of the chain.
        stage.Host.TapAt((PuzzleStage.GetCellCenter("e3") + PuzzleStage.GetCellCenter("f3")) / 2);
        stage.Host.RunFrames(10);
        Assert.False(kx_u.GetPause());
        stage.Tap("e3");
        Assert.False(stage.Board.IsBombErase());
        stage.Trace("f3 f4 f5");
        Assert.EndsWith("f3 f4 f5", stage.ErasedCells);
        stage.WaitUntilSettled();
        stage.Tap(stage.FindCell('N'));
        Assert.True(stage.Board.IsBombErase());
    }

    [Fact]
    public void The_trace_shows_its_line_and_the_note_it_would_create()
    {
        using var stage = new PuzzleStage("""
            aaaaaa
            aaaaaa
            b.....
            ......
            ......
            """);
        stage.Hold("a1 b1 c1 d1");
        Assert.True(stage["a1"].SpriteLine.Enabled);
        Assert.False(stage["a1"].SpriteTraceBg.Enabled);
        Assert.True(stage["f2"].SpriteGuide.Enabled);
        Assert.False(stage["a3"].SpriteGuide.Enabled);
        foreach (var (nextCell, rank) in new[] { ("e1", 0), ("f1", 0), ("f2", 1), ("e2", 1), ("d2", 2), ("c2", 2), ("b2", 3) })
        {
            stage.Move(nextCell);
            Assert.True(stage["a1"].SpriteTraceBg.Enabled);
            Assert.Equal($"trace_bg_{rank}", stage["a1"].SpriteTraceBg.SpriteName);
        }

        stage.Release();
        foreach (var block in stage.Board.MainBlock)
        {
            Assert.False(block.SpriteLine.Enabled);
            Assert.False(block.SpriteGuide.Enabled);
            Assert.False(block.SpriteTraceBg.Enabled);
        }
    }
}
