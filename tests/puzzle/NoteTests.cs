using BlockType = Velmira.PazzleBlock.BlockType;

namespace Velmira.Tests.Puzzle;

/// <summary>Tests notes, fevers and the skills that change chains.</summary>
public sealed class NoteTests
{
    const string TwoMatchingRows = """
        aaaaaa
        aaaaaa
        ......
        ......
        ......
        """;

    [Theory]
    [InlineData("a1 b1 c1 d1", "")]
    [InlineData("a1 b1 c1 d1 e1", "piece_100_n1")]
    [InlineData("a1 b1 c1 d1 e1 f1 f2", "piece_Silver_N1")]
    [InlineData("a1 b1 c1 d1 e1 f1 f2 e2 d2", "piece_Gold_N1")]
    [InlineData("a1 b1 c1 d1 e1 f1 f2 e2 d2 c2 b2 a2", "piece_Rainbow_N1")]
    public void The_last_piece_of_a_long_chain_becomes_a_note(string path, string expectedSprite)
    {
        using var stage = new PuzzleStage(TwoMatchingRows);
        stage.Trace(path);
        string lastCell = path[^2..];
        var lastPiece = stage[lastCell];
        Assert.Equal(expectedSprite, lastPiece.Data.Type == BlockType.BOMB ? lastPiece.SpriteItem.SpriteName : "");
        Assert.Equal(expectedSprite.Contains("Gold") ? 1 : 0, stage.Board.BornBombGoldCnt);
        Assert.Equal(expectedSprite.Contains("Rainbow") ? 1 : 0, stage.Board.BornBombRainbowCnt);
    }

    [Fact]
    public void Notes_burst_one_by_one_and_erase_their_neighbors()
    {
        using var stage = new PuzzleStage("""
            .a....
            .a....
            aaa...
            ......
            ......
            """);
        stage.Trace("b1 b2 a3 b3 c3");
        stage.WaitUntilSettled();
        stage.Tap("c3");
        stage.Host.RunUntil(() => !stage["c3"].IsActive);
        string[] neighbors = ["c2", "c4", "b3", "d3", "b2", "d4"];
        Assert.Equal(["c2", "c4", "b3", "d3"], neighbors.Where(cell => !stage[cell].IsActive));
        int scoreBefore = stage.Score.Score;
        stage.Host.RunUntil(() => !stage.Board.IsBombErase());
        Assert.Equal(300 + (4 * 100), stage.Score.Score - scoreBefore);
        Assert.False(stage.Board.IsFever());
        stage.WaitUntilSettled();
        Assert.DoesNotContain('N', stage.BoardText);
    }

    [Fact]
    public void A_full_set_of_notes_starts_a_fever_in_which_a_tap_erases_a_group()
    {
        using var stage = new PuzzleStage(TwoMatchingRows);
        stage.Trace("a1 b1 c1 d1 e1 f1 f2 e2 d2 c2 b2");
        stage.WaitUntilSettled();
        stage.Board.ChangeBlockBomb(9, is_add_skill: false);
        Assert.Equal(4, stage.BoardText.Count(static piece => piece == 'N'));
        var sound = kx_SystemSound.Instance;
        float musicTime = sound.Bgm.Time;
        stage.Tap(stage.FindCell('N'));
        stage.Host.RunUntil(stage.Board.IsFever);
        Assert.DoesNotContain('N', stage.BoardText);
        stage.Host.RunUntil(() => !SceneObject.Find<PazzleCutin>().IsPlay());
        stage.WaitUntilSettled();

        stage.SetBoard("""
            aab...
            .a.a..
            a....a
            ......
            ......
            """);
        int scoreBefore = stage.Score.Score;
        stage.Tap("b2");
        Assert.Equal("a1 a3 b1 b2", stage.ErasedCells);
        // The first note came from a chain of eleven pieces, six more than a note needs. Each extra piece adds 1%.
        Assert.Equal(4 * 106, stage.Score.Score - scoreBefore);
        Assert.Equal(1.5f, PazzleBlockGravity.AccelRate);

        stage.Host.RunUntil(() => !stage.Board.IsFever(), 900);
        Assert.Equal(1, PazzleBlockGravity.AccelRate);
        Assert.Equal("PAZ_NORMAL", sound.GetBgmNameCurrent());
        // The music resumes where it was interrupted.
        Assert.InRange(sound.Bgm.Time, musicTime + 1, musicTime + 4);
    }

    [Fact]
    public void Tapping_a_gap_in_a_fever_does_not_block_the_next_tap()
    {
        using var stage = new PuzzleStage();
        stage.Board.StartFever(play_cutin: false);
        stage.SetBoard("""
            a..b..
            a..b..
            a.....
            a.....
            a.....
            """);
        stage.Tap("a3");
        stage.Host.RunUntil(() => !stage.Board.IsTouchInvalid);
        Assert.Equal(' ', stage.BoardText[0]);
        stage.Tap("a1");
        stage.Tap("d1");
        Assert.Equal("a1 a2 a3 a4 a5 d1 d2", stage.ErasedCells);
    }

    [Fact]
    public void A_new_board_ends_the_fever_and_its_music()
    {
        using var stage = new PuzzleStage();
        stage.Board.StartFever(play_cutin: false);
        stage.Board.InitBlock(8, 9, 50);
        Assert.Equal(1, PazzleBlockGravity.AccelRate);
        Assert.False(stage.Board.IsFever());
        Assert.Equal("PAZ_NORMAL", kx_SystemSound.Instance.GetBgmNameCurrent());
        Assert.True(SceneObject.Find<PazzleCharaDeck>().RootBg.Active);
    }

    [Fact]
    public void A_note_from_an_erasing_skill_is_ranked_by_the_pieces_erased()
    {
        using var stage = new PuzzleStage();
        stage.Board.ChangeBlockBomb(1, is_add_skill: true);
        stage.Board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.LINE_X, 0, 2);
        stage.Host.RunFrames();
        Assert.Equal("piece_Rainbow_N1", stage[stage.FindCell('N')].SpriteItem.SpriteName);
    }

    [Fact]
    public void The_stage_drama_piece_appears_once_and_starts_the_drama_when_tapped()
    {
        using var stage = new PuzzleStage();
        stage.Time.ChangeGameSec(42);
        stage.Host.RunUntil(() => stage.BoardText.Contains('M'), 200);
        string cell = stage.FindCell('M');
        stage.Tap(cell);
        Assert.Equal(1, SceneObject.Find<PazzleCharaDeck>().MakingCount);
        stage.Host.RunFrames(400);
        Assert.DoesNotContain('M', stage.BoardText);
        Assert.False(stage.Board.IsMdBornCheck());
    }

    [Fact]
    public void Skills_allow_shorter_chains_and_erase_their_neighbors()
    {
        using var stage = new PuzzleStage("""
            aa....
            ......
            ......
            ..aa..
            ......
            """);
        var endedSkills = new List<string>();
        stage.Board.SetBlockEraseMin(2, 1, () => endedSkills.Add("first"));
        stage.Board.SetBlockEraseMin(2, 1, () => endedSkills.Add("second"));
        stage.Board.SetGirthCnt(1, () => endedSkills.Add("girth"));
        Assert.Equal(["first"], endedSkills);
        stage.Trace("a1 b1");
        Assert.Equal(6, stage.Board.ErasePieceCnt);
        Assert.Equal("N", string.Concat(stage.BoardText.Where(char.IsUpper)));
        stage.Host.RunFrames(60);
        Assert.Equal(["first", "girth", "second"], endedSkills);
        stage.WaitUntilSettled();
        stage.Trace("c4 d4");
        Assert.Equal(6, stage.Board.ErasePieceCnt);
    }

    [Fact]
    public void Characters_from_a_skill_appear_after_the_board_is_erased()
    {
        using var stage = new PuzzleStage();
        stage.Board.PlayAutoErase(PazzleBlockRoot.AutoErasePattern.ALL, 0, 0);
        stage.Board.ChangeBlockChara([3, 0, 5, 0], 5);
        stage.WaitUntilSettled();
        Assert.Equal("cccee", string.Concat(stage.BoardText.Where(static piece => piece is 'c' or 'e').Order()));
    }
}
