using BlockType = Velmira.PazzleBlock.BlockType;

namespace Velmira.Tests.Puzzle;

/// <summary>Tests the score and the coins.</summary>
public sealed class ScoreTests
{
    const BlockType Idol = BlockType.POP, Note = BlockType.BOMB, StageDrama = BlockType.MD;

    [Theory]
    [InlineData(Idol, 0, 0)]
    [InlineData(Idol, 1, 10)]
    [InlineData(Idol, 3, 40)]
    // Each piece after the third adds the same score.
    [InlineData(Idol, 5, 40 + (2 * 100))]
    [InlineData(Note, 2, 800)]
    [InlineData(Note, 6, 800)]
    [InlineData(StageDrama, 3, 0)]
    public void Longer_chains_score_more(BlockType type, int pieceCount, int expectedScore)
    {
        using var stage = new PuzzleStage();
        stage.Score.EraseScoreList = [10, 20, 40];
        stage.Score.EraseOverScore = 100;
        stage.Score.EraseBombScoreList = [300, 800];

        Assert.Equal(expectedScore, stage.Score.GetScoreAdd(pieceCount, type, chara_type: 1));
    }

    [Fact]
    public void Favored_charms_and_team_bonuses_raise_the_score()
    {
        const int BonusCharacter = 1, OtherCharacter = 2;
        using var stage = new PuzzleStage();
        stage.Score.EraseScoreList = [1000];
        // The stage favors the second idol's charm, which adds 50%. The other two slots are unused.
        var secondIdol = SceneObject.Find<PazzleData>().CharaData[1];
        PazzleData.Charm = [PazzleData.NoCharm, (int)secondIdol.Charm, PazzleData.NoCharm];
        PazzleData.CharmScoreRate = [9000, 1500, 9000];
        // The team adds another 10% for one character's pieces.
        PazzleData.FriendPiece = [new(BonusCharacter, 10)];

        Assert.Equal(1500, GetScoreForOnePiece(OtherCharacter));
        Assert.Equal(1500 + 150, GetScoreForOnePiece(BonusCharacter));

        int GetScoreForOnePiece(int character) => stage.Score.GetScoreAdd(1, Idol, character);
    }

    [Fact]
    public void Score_and_coins_stop_at_their_limits()
    {
        const int MaxScore = 99_999_999, MaxCoins = 99_999;
        using var stage = new PuzzleStage();
        var score = stage.Score;
        score.Reset();

        score.AddScore(MaxScore - 9);
        score.AddMoney(MaxCoins - 9);

        // The methods return how much they have actually added.
        Assert.Equal(9, score.AddScore(50));
        Assert.Equal(9, score.AddMoney(50));
        Assert.Equal(-MaxScore, score.AddScore(int.MinValue));
    }

    [Fact]
    public void A_reset_also_clears_the_displayed_coins()
    {
        using var stage = new PuzzleStage();
        var coinCounter = SceneObject.Find<PazzlePanelInfo>().Money;
        stage.Score.AddMoney(500);
        stage.Host.RunUntil(() => coinCounter.GetValue() == 500);

        SceneObject.Find<PazzleManager>().Reset();

        stage.Host.RunUntil(() => coinCounter.GetValue() == 0);
    }

    [Theory]
    [InlineData(999, 0)]
    [InlineData(2000, 2)]
    [InlineData(5000, 3)]
    public void Each_rank_is_reached_at_its_score(int score, int expectedRank)
    {
        using var stage = new PuzzleStage();
        stage.Score.RankScoreList = [1000, 2000, 3000];
        stage.Score.Reset();

        stage.Score.AddScore(score);

        Assert.Equal(expectedRank, stage.Score.GetRank());
    }
}
