using BlockType = Velmira.PazzleBlock.BlockType;
using Pattern = Velmira.PazzleBlockRoot.AutoErasePattern;

namespace Velmira.Tests.Puzzle;

/// <summary>Tests erasing pieces and refilling the board.</summary>
public sealed class BoardTests
{
    const string NoMatches = """
        ......
        ......
        ......
        ......
        ......
        """;

    [Fact]
    public void Pieces_above_an_erased_chain_fall()
    {
        using var stage = new PuzzleStage("""
            aa....
            ..a...
            b..a..
            .b....
            b.....
            """);
        stage.Trace("a1 b1 c2 d3");
        Assert.Equal("a1 b1 c2 d3", stage.ErasedCells);
        stage.WaitUntilSettled();
        Assert.Equal("""
            zzzz..
            ......
            b.....
            .b....
            b.....
            """, stage.BoardText);
        Assert.Equal(4, stage.Board.ErasePieceCnt);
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

        // Record the three cells from top to bottom each time one of them is filled.
        var gaps = new List<string>();
        stage.Host.RunUntil(() =>
        {
            string[] rows = stage.BoardText.Split('\n');
            string column = $"{rows[0][0]}{rows[1][0]}{rows[2][0]}";
            if (gaps.LastOrDefault() != column)
                gaps.Add(column);
            return !stage.Board.IsBlockFall();
        });
        Assert.Equal(["  z", " zz", "zzz"], gaps);
    }

    [Fact]
    public void New_pieces_start_dim_and_are_bright_after_landing()
    {
        using var stage = new PuzzleStage(NoMatches);
        var faces = stage.Board.MainBlock.Select(static block => block.SpriteChara).ToList();
        float lowestAlpha = 1;
        // In the second round, some pieces are erased while they are still dim.
        foreach (int frames in (int[])[40, 120])
        {
            stage.Board.PlayAutoErase(Pattern.ALL, 0, 0);
            for (int i = 0; i < frames; i++)
            {
                stage.Host.RunFrames();
                foreach (var visibleFace in faces.Where(static face => face.Enabled))
                    lowestAlpha = Math.Min(lowestAlpha, visibleFace.Alpha);
            }
        }

        Assert.InRange(lowestAlpha, 0.2f, 0.35f);
        Assert.All(faces, static face => Assert.True(face.Enabled));
        Assert.All(faces, static face => Assert.Equal(1, face.Alpha));
    }

    [Theory]
    [InlineData(1)]
    [InlineData(3)]
    public void Pieces_bounce_when_they_land(int framesPerStep)
    {
        const float BottomRowY = -358;
        using var stage = new PuzzleStage();
        stage.Board.PlayAutoErase(Pattern.ALL, 0, 0);
        float lowestY = 0;
        for (int i = 0; i < 180 / framesPerStep; i++)
        {
            stage.Host.Step(framesPerStep / 60f);
            lowestY = Math.Min(lowestY, stage.Board.MainBlock.Min(static block => block.Self.Position.Y));
        }

        Assert.InRange(lowestY, BottomRowY - 18, BottomRowY - 10);
        Assert.All(stage.Board.MainBlock, block => Assert.Equal(stage.Board.GetCellY(block.Py), block.Self.Position.Y));
    }

    [Theory]
    [InlineData(Pattern.LINE_X, 1, 2, "....../      /      /....../......")]
    [InlineData(Pattern.LINE_Y, 5, 3, "..... /..... /..... /..... /..... ")]
    [InlineData(Pattern.CROSS, 1, 1, "... ../... ../      /... ../... ..")]
    [InlineData(Pattern.SQUARE, 3, 3, "....../..   ./..   ./..   ./......")]
    [InlineData(Pattern.SQUARE, 1, 9, "... ../... ../... ../... ../... ..")]
    [InlineData(Pattern.RANDOM, 99, 0, "      /      /      /      /      ")]
    [InlineData(Pattern.ALL, 0, 0, "      /      /      /      /      ")]
    public void Each_pattern_erases_its_area(Pattern pattern, int param0, int param1, string expectedBoard)
    {
        using var stage = new PuzzleStage(NoMatches);
        int scoreBefore = stage.Score.Score;
        stage.Board.PlayAutoErase(pattern, param0, param1);
        // This call has no effect, because the first area is still waiting to be erased.
        stage.Board.PlayAutoErase(Pattern.ALL, 0, 0);
        stage.Host.RunFrames();
        Assert.Equal(expectedBoard.Replace('/', '\n'), stage.BoardText);
        int erasedCount = expectedBoard.Count(static piece => piece == ' ');
        Assert.Equal(100 * erasedCount, stage.Score.Score - scoreBefore);
        stage.WaitUntilSettled();
        Assert.DoesNotContain(' ', stage.BoardText);
    }

    [Fact]
    public void Erasing_an_area_keeps_notes_presents_and_the_stage_drama()
    {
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
        stage.Board.PlayAutoErase(Pattern.ALL, 0, 0);
        stage.Host.RunFrames();
        Assert.Equal("MNNPPPP", string.Concat(stage.BoardText.Where(char.IsLetter).Order()));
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
        stage["a2"].SetItemBox(new(PazzleItem.ItemType.PRESENT_N, 0));
        stage["a3"].SetItemBox(new(PazzleItem.ItemType.PRESENT_S, 1));
        stage.Trace("a4 a5 b5");
        stage.WaitUntilSettled();
        stage.Host.RunUntil(() => SceneObject.Find<PazzleItem>().GetPresentArray().Length == 2);
        Assert.Equal("""
            zz....
            z.....
            z.....
            z.....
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
            ....bb
            """);
        stage.Trace("a1 b1 c1 d1 e1 f1 f2 e2 d2 c2 b2 a2 a3 b3 c3 d3 e3 f3 f4 e4 d4 c4 b4 a4");
        stage["a1"].ChangeBlock(BlockType.PRESENT, (int)PazzleItem.ItemType.PRESENT_N, 0);
        stage.Board.ChangeBlockBomb(3, is_add_skill: false);
        stage.Board.PlayAutoErase(Pattern.LINE_X, 4, 1);
        stage.WaitUntilSettled();
        Assert.Equal("NNNNP", string.Concat(stage.BoardText.Where(char.IsUpper).Order()));
        Assert.Equal(4, stage.Board.MainBlock.Count(static block => block.Data.Type == BlockType.BOMB && block.OverrideObj != null));
    }

    [Fact]
    public void A_board_without_possible_chains_gets_one()
    {
        using var stage = new PuzzleStage("""
            aaabcd
            cdebcd
            bacaea
            dbdbcb
            cecdae
            """, "f");
        stage.SetNewPieces("bcdeg");
        stage.Trace("a1 b1 c1");
        stage.WaitUntilSettled();
        stage.Host.RunUntil(() => stage.Board.MainBlock.Any(static block => block.SpriteHint.Enabled));
        Assert.True(stage.Board.MainBlock.Count(static block => block.SpriteHint.Enabled) >= 3);
    }

    [Fact]
    public void A_branched_group_without_a_long_chain_does_not_lock_the_board()
    {
        using var stage = new PuzzleStage("""
            a.a...
            .a....
            .a....
            .....z
            ...zzz
            """, "bcdefg");
        stage.Board.ChangeEraseMin(4);
        stage.Trace("d5 e5 f5 f4");
        stage.WaitUntilSettled();
        stage.Host.RunUntil(() => stage.Board.MainBlock.Any(static block => block.SpriteHint.Enabled));
        List<PazzleBlock> hintedBlocks = [.. stage.Board.MainBlock.Where(static block => block.SpriteHint.Enabled)];
        Assert.True(hintedBlocks.Max(block => GetLongestChain(block, [])) >= 4, stage.BoardText);

        int GetLongestChain(PazzleBlock block, PazzleBlock[] path)
        {
            int longest = 0;
            foreach (var next in hintedBlocks)
            {
                bool isNeighbor = Math.Abs(next.Px - block.Px) <= 1 && Math.Abs(next.Py - block.Py) <= 1;
                if (isNeighbor && next != block && !path.Contains(next))
                    longest = Math.Max(longest, GetLongestChain(next, [.. path, block]));
            }

            return 1 + longest;
        }
    }

    [Fact]
    public void A_hint_appears_after_three_seconds_and_disappears_at_a_touch()
    {
        using var stage = new PuzzleStage("""
            .....b
            .aa...
            ..a..b
            ......
            ......
            """);
        stage.Trace("f1");
        stage.Host.RunFrames(179);
        Assert.False(stage["b2"].SpriteHint.Enabled);
        stage.Host.RunFrames(2);
        Assert.Equal("b2 c2 c3", GetHintedCells());

        // Without the piece in the middle, there is no chain.
        stage["c2"].ChangeBlock(BlockType.MD, 0, 0);
        Assert.Equal("", GetHintedCells());
        stage.SetBoard(stage.BoardText.Replace('M', 'a'));
        stage.Host.RunFrames(180);
        Assert.Equal("b2 c2 c3", GetHintedCells());
        stage.Hold("f1");
        Assert.Equal("", GetHintedCells());

        string GetHintedCells()
        {
            var cells = from row in "12345" from column in "abcdef" select $"{column}{row}";
            return string.Join(' ', cells.Where(cell => stage[cell].SpriteHint.Enabled));
        }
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
        SceneObject.Find<PazzleTelop>().PlayFriendTelop(0);
        stage.Host.RunFrames(40);
        stage.Trace("a1 b1 c1");
        stage.WaitUntilSettled();
        Assert.Equal("Pzz", string.Concat(stage.BoardText[..3].Order()));
    }
}
