using BlockType = Velmira.PazzleBlock.BlockType;
using Pattern = Velmira.PazzleBlockRoot.AutoErasePattern;

namespace Velmira.Tests.Puzzle;

/// <summary>
/// Tests notes, fevers, the stage-drama piece and the skills that change chains. On the boards, letters are idols and
/// '.' matches no other piece.
/// </summary>
public sealed class NoteTests
{
    const string TwoMatchingRows = """
        aaaaaa
        aaaaaa
        ......
        ......
        ......
        """;

    const string OneChain = """
        aaa...
        ......
        ......
        ......
        ......
        """;

    const string GroupOfFour = """
        aab...
        .a.a..
        a....a
        ......
        ......
        """;

    /// <summary>A path through all matching pieces in <see cref="TwoMatchingRows"/>.</summary>
    static readonly string[] LongestPath = ["a1", "b1", "c1", "d1", "e1", "f1", "f2", "e2", "d2", "c2", "b2", "a2"];

    [Theory]
    [InlineData(4, null)]
    [InlineData(5, "piece_100_n1")]
    [InlineData(7, "piece_Silver_N1")]
    [InlineData(9, "piece_Gold_N1")]
    [InlineData(12, "piece_Rainbow_N1")]
    public void The_last_piece_of_a_long_chain_becomes_a_note_ranked_by_length(int chainLength, string? expectedSprite)
    {
        using var stage = new PuzzleStage(TwoMatchingRows);
        var lastPiece = stage[LongestPath[chainLength - 1]];

        TraceChain(stage, chainLength);

        bool isNote = lastPiece.Data.Type == BlockType.BOMB;
        Assert.Equal(expectedSprite, isNote ? lastPiece.SpriteItem.SpriteName : null);
    }

    [Theory]
    [InlineData(7, 0, 0)]
    [InlineData(9, 1, 0)]
    [InlineData(12, 0, 1)]
    public void Gold_and_rainbow_notes_are_counted(int chainLength, int expectedGold, int expectedRainbow)
    {
        using var stage = new PuzzleStage(TwoMatchingRows);

        TraceChain(stage, chainLength);

        Assert.Equal(expectedGold, stage.Board.BornBombGoldCnt);
        Assert.Equal(expectedRainbow, stage.Board.BornBombRainbowCnt);
    }

    [Fact]
    public void A_single_note_erases_the_four_pieces_next_to_it()
    {
        using var stage = CreateStageWithNote();
        Assert.Equal("""
            ++....
            .+....
            .+N...
            ......
            ......
            """, stage.BoardText);

        stage.Tap("c3");
        stage.Host.RunUntil(() => !stage["c3"].IsActive);

        Assert.Equal("""
            ++....
            .+ ...
            .   ..
            .. ...
            ......
            """, stage.BoardText);
    }

    [Fact]
    public void A_single_note_scores_for_itself_and_the_erased_pieces()
    {
        const int NotePoints = 300, PiecePoints = 100;
        using var stage = CreateStageWithNote();
        int scoreBefore = stage.Score.Score;

        TapNoteAndWait(stage);

        Assert.Equal(NotePoints + (4 * PiecePoints), stage.Score.Score - scoreBefore);
    }

    [Fact]
    public void There_are_never_more_than_four_notes()
    {
        using var stage = new PuzzleStage();
        stage.Board.ChangeBlockBomb(9, is_add_skill: false);
        Assert.Equal("NNNN", stage.SpecialPieces);
    }

    [Theory]
    [InlineData(1, false)]
    [InlineData(3, false)]
    [InlineData(4, true)]
    public void Tapping_a_note_bursts_all_notes_and_starts_a_fever_if_there_were_four(int noteCount, bool startsFever)
    {
        using var stage = new PuzzleStage();
        stage.Board.ChangeBlockBomb(noteCount, is_add_skill: false);

        TapNoteAndWait(stage);

        Assert.Equal("", stage.SpecialPieces);
        Assert.Equal(startsFever, stage.Board.IsFever());
    }

    [Fact]
    public void A_tap_in_a_fever_erases_a_whole_group()
    {
        using var stage = new PuzzleStage();
        stage.Board.StartFever(play_cutin: false);
        stage.SetBoard(GroupOfFour);

        stage.Tap("b2");

        Assert.Equal("a1 a3 b1 b2", stage.ErasedCells);
    }

    [Fact]
    public void A_tap_in_a_fever_counts_even_if_a_refill_blocks_touches()
    {
        using var stage = new PuzzleStage();
        stage.Board.StartFever(play_cutin: false);
        stage.SetBoard("""
            a..b..
            a..b..
            ......
            ......
            ......
            """);

        stage.Tap("a1");
        stage.Tap("d1");
        Assert.True(stage.Board.IsTouchInvalid);
        stage.Host.RunUntil(() => !stage.Board.IsTouchInvalid);
        stage.Host.RunFrames(1);

        Assert.Equal("a1 a2 d1 d2", stage.ErasedCells);
    }

    [Fact]
    public void Notes_from_long_chains_raise_the_score_in_the_fever()
    {
        const int MinLengthForNote = 5, ExtraPieces = 6, PointsPerPiece = 100;
        using var stage = new PuzzleStage(TwoMatchingRows);
        TraceChain(stage, MinLengthForNote + ExtraPieces);
        stage.WaitUntilSettled();

        // Add the other three notes that a fever needs, and start it.
        stage.Board.ChangeBlockBomb(3, is_add_skill: false);
        TapNoteAndWait(stage);
        stage.Host.RunUntil(static () => !SceneObject.Find<PazzleCutin>().IsPlay());
        stage.WaitUntilSettled();

        stage.SetBoard(GroupOfFour);
        int scoreBefore = stage.Score.Score;

        stage.Tap("b2");

        // Each extra piece in the long chain adds 1%.
        Assert.Equal(4 * PointsPerPiece * (100 + ExtraPieces) / 100, stage.Score.Score - scoreBefore);
    }

    [Fact]
    public void Pieces_fall_faster_during_a_fever()
    {
        using var stage = new PuzzleStage();

        stage.Board.StartFever(play_cutin: false);
        Assert.Equal(1.5f, PazzleBlockGravity.AccelRate);

        WaitForEndOfFever(stage);
        Assert.Equal(1, PazzleBlockGravity.AccelRate);
    }

    [Fact]
    public void After_a_fever_the_music_resumes_where_it_was_interrupted()
    {
        using var stage = new PuzzleStage();
        var sound = kx_SystemSound.Instance;
        // Let the music play for a while.
        stage.Host.RunFrames(120);
        float timeBefore = sound.Bgm.Time;

        stage.Board.StartFever(play_cutin: false);
        WaitForEndOfFever(stage);

        Assert.Equal("PAZ_NORMAL", sound.GetBgmNameCurrent());
        Assert.Equal(timeBefore, sound.Bgm.Time, 0.1f);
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
        // The board accepts touches again before the last new piece drops into the top row.
        stage.Host.RunUntil(() => !stage.Board.IsTouchInvalid);
        Assert.False(stage["a1"].IsActive);

        stage.Tap("a1");
        stage.Tap("d1");

        Assert.Equal("a1 a2 a3 a4 a5 d1 d2", stage.ErasedCells);
    }

    [Fact]
    public void A_new_board_ends_the_fever_with_its_speed_music_and_background()
    {
        using var stage = new PuzzleStage();
        var normalBackground = SceneObject.Find<PazzleCharaDeck>().RootBg;
        stage.Board.StartFever(play_cutin: false);
        Assert.False(normalBackground.Active);

        stage.Board.InitBlock(block_x: 8, block_y: 9, block_top_y: 50);

        Assert.False(stage.Board.IsFever());
        Assert.Equal(1, PazzleBlockGravity.AccelRate);
        Assert.Equal("PAZ_NORMAL", kx_SystemSound.Instance.GetBgmNameCurrent());
        Assert.True(normalBackground.Active);
    }

    [Fact]
    public void A_note_from_an_erasing_skill_is_ranked_by_the_pieces_erased()
    {
        using var stage = new PuzzleStage();

        // The same skill creates a note and erases two rows. A chain of twelve pieces would create a rainbow note.
        stage.Board.ChangeBlockBomb(1, is_add_skill: true);
        stage.Board.PlayAutoErase(Pattern.LINE_X, 0, 2);
        stage.Host.RunFrames();

        Assert.Equal("piece_Rainbow_N1", stage[stage.FindCell('N')].SpriteItem.SpriteName);
    }

    [Fact]
    public void The_stage_drama_piece_appears_once_and_starts_the_drama_when_tapped()
    {
        const int StageSeconds = 60, SecondsUntilDrama = 20;
        using var stage = new PuzzleStage();

        stage.Time.ChangeGameSec(StageSeconds - SecondsUntilDrama + 1);
        stage.Host.RunUntil(() => stage.BoardText.Contains('M'), 100);
        stage.Tap(stage.FindCell('M'));
        int startedDramas = SceneObject.Find<PazzleCharaDeck>().MakingCount;
        Assert.Equal(1, startedDramas);

        // Even after the drama, no second piece appears.
        stage.Host.RunFrames(400);
        Assert.DoesNotContain('M', stage.BoardText);
        bool canAnotherPieceAppear = stage.Board.IsMdBornCheck();
        Assert.False(canAnotherPieceAppear);
    }

    [Fact]
    public void A_skill_allows_chains_of_two_pieces_for_a_while()
    {
        // The b's are a normal chain. Without one, the board would change some pieces.
        using var stage = new PuzzleStage("""
            aa....
            ......
            ......
            ..aa..
            bbb...
            """);

        stage.Board.SetBlockEraseMin(2, sec: 1, null);
        stage.Trace("a1 b1");
        Assert.Equal("a1 b1", stage.ErasedCells);

        stage.Host.RunFrames(60);
        stage.WaitUntilSettled();
        stage.Trace("c4 d4");
        Assert.Equal("a1 b1", stage.ErasedCells);
    }

    [Fact]
    public void A_skill_lets_a_chain_also_erase_the_pieces_around_it()
    {
        using var stage = new PuzzleStage(OneChain);

        // The skill affects one chain.
        stage.Board.SetGirthCnt(1, null);
        stage.Trace("a1 b1 c1");

        // Together, these pieces are enough for a note. It replaces the last piece of the chain, c1.
        Assert.Equal("a1 a2 b1 b2 c2 d1 d2", stage.ErasedCells);
        Assert.Equal("N", stage.SpecialPieces);
    }

    [Fact]
    public void A_skill_for_one_chain_does_not_affect_the_next()
    {
        using var stage = new PuzzleStage(OneChain);
        int endCount = 0;

        // This skill lets one chain also erase the pieces around it.
        stage.Board.SetGirthCnt(1, () => endCount++);
        stage.Trace("a1 b1 c1");
        Assert.Equal(1, endCount);

        stage.WaitUntilSettled();
        stage.SetBoard(OneChain);
        stage.Trace("a1 b1 c1");
        Assert.Equal("a1 b1 c1", stage.ErasedCells);
    }

    [Fact]
    public void Using_a_skill_again_ends_its_first_use()
    {
        using var stage = new PuzzleStage();
        var endedUses = new List<string>();

        stage.Board.SetBlockEraseMin(2, sec: 1, () => endedUses.Add("first"));
        stage.Board.SetBlockEraseMin(2, sec: 1, () => endedUses.Add("second"));
        Assert.Equal(["first"], endedUses);

        stage.Host.RunFrames(60);
        Assert.Equal(["first", "second"], endedUses);
    }

    [Fact]
    public void Characters_from_a_skill_appear_after_the_board_is_erased()
    {
        const int CharacterC = 3, CharacterE = 5;
        using var stage = new PuzzleStage();

        stage.Board.PlayAutoErase(Pattern.ALL);
        // The characters take turns. Unused parameters of the skill are 0.
        stage.Board.ChangeBlockChara([CharacterC, 0, CharacterE, 0], count: 5);
        stage.WaitUntilSettled();

        Assert.Equal("cccee", string.Concat(stage.BoardText.Where(char.IsLower).Order()));
    }

    /// <summary>Creates a stage with a note in c3, which is the end of a chain of five.</summary>
    static PuzzleStage CreateStageWithNote()
    {
        var stage = new PuzzleStage("""
            .a....
            .a....
            aaa...
            ......
            ......
            """);
        stage.Trace("b1 b2 a3 b3 c3");
        stage.WaitUntilSettled();
        return stage;
    }

    /// <summary>Taps a note and waits until all notes have burst.</summary>
    static void TapNoteAndWait(PuzzleStage stage)
    {
        stage.Tap(stage.FindCell('N'));
        stage.Host.RunUntil(() => !stage.Board.IsBombErase());
    }

    /// <summary>Traces the first pieces of <see cref="LongestPath"/>.</summary>
    static void TraceChain(PuzzleStage stage, int length) => stage.Trace(string.Join(' ', LongestPath.Take(length)));

    static void WaitForEndOfFever(PuzzleStage stage) => stage.Host.RunUntil(() => !stage.Board.IsFever(), 900);
}
