using BlockType = Velmira.PazzleBlock.BlockType;

namespace Velmira.Tests.Puzzle;

public sealed class ScoreTests
{
    [Theory]
    [InlineData(0, BlockType.POP, 0)]
    [InlineData(1, BlockType.POP, 100)]
    [InlineData(10, BlockType.POP, 3800)]
    [InlineData(12, BlockType.POP, 5600)]
    [InlineData(2, BlockType.BOMB, 800)]
    [InlineData(6, BlockType.BOMB, 3000)]
    [InlineData(3, BlockType.MD, 0)]
    public void Longer_chains_score_more(int pieceCount, BlockType type, int expectedScore)
    {
        using var stage = new PuzzleStage();
        Assert.Equal(expectedScore, stage.Score.GetScoreAdd(pieceCount, type, 1));
    }

    [Fact]
    public void Favored_colors_and_team_bonuses_raise_the_score()
    {
        using var stage = new PuzzleStage();
        PazzleData.Charm = [-1, (int)SceneObject.Find<PazzleData>().CharaData[1].Charm, -1];
        PazzleData.CharmScoreRate = [9000, 1500, 9000];
        // The team adds 10% for pieces of character 1.
        PazzleData.FriendPiece = [new(1, 10)];
        Assert.Equal(450, stage.Score.GetScoreAdd(3, BlockType.POP, chara_type: 2));
        Assert.Equal(495, stage.Score.GetScoreAdd(3, BlockType.POP, chara_type: 1));
    }

    [Fact]
    public void Score_and_coins_stop_at_their_limits()
    {
        using var stage = new PuzzleStage();
        var score = stage.Score;
        score.Reset();
        score.AddScore(99_999_990);
        score.AddMoney(99_990);
        // Both methods return the amount actually added. The limits are 99,999,999 points and 99,999 coins.
        Assert.Equal(9, score.AddScore(50));
        Assert.Equal(9, score.AddMoney(20));
        Assert.Equal(-99_999_999, score.AddScore(int.MinValue));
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
    public void Each_rank_is_reached_at_its_score(int score, int rank)
    {
        using var stage = new PuzzleStage();
        stage.Score.RankScoreList = [1000, 2000, 3000];
        stage.Score.Reset();
        stage.Score.AddScore(score);
        Assert.Equal(rank, stage.Score.GetRank());
    }

    [Fact]
    public void Combos_raise_tension_and_idling_lowers_it()
    {
        using var stage = new PuzzleStage();
        var gauge = SceneObject.Find<PazzleTensionGauge>();
        gauge.Setup(score_max: 20, score_def: 0, bonus_in: 10);
        gauge.SetupCombo(sec: 1, add_combo: 3, boost_combo: 5);
        gauge.SetupDown(sec: 1.5f, val: 2);
        var tensions = new List<int>();
        for (int i = 0; i < 7; i++)
        {
            gauge.AddValue(1, combo_check: true);
            tensions.Add(gauge.m_value);
            stage.Host.RunFrames(30);
        }

        Assert.Equal([0, 0, 1, 2, 4, 6, 8], tensions);
        stage.Host.RunFrames(59);
        Assert.Equal(8, gauge.m_value);
        stage.Host.RunFrames(2);
        Assert.Equal(6, gauge.m_value);
        Assert.Equal(0, gauge.Combo);
        stage.Host.RunFrames(400);
        Assert.Equal(-2, gauge.m_value);
    }

    [Fact]
    public void Full_tension_is_announced_once()
    {
        using var stage = new PuzzleStage();
        var gauge = SceneObject.Find<PazzleTensionGauge>();
        gauge.SetGaugeValue(99);
        Assert.Equal(20, gauge.m_value);
        var stepSprites = gauge.RootMeter.GetAll<Sprite>().Where(static sprite => sprite.Self.Name.StartsWith("step"));
        Assert.Equal(20, stepSprites.Count(static step => step.Enabled));
        gauge.SetGaugeValue(17);
        gauge.SetGaugeValue(20);
        Assert.Single(stage.Host.PlayedClips, "VO_TENS_MAX");
    }

    [Fact]
    public void The_meter_lights_up_when_it_is_full()
    {
        using var stage = new RunningStage();
        var gauge = SceneObject.Find<PazzleTensionGauge>();
        gauge.SetGaugeValue(19);
        Assert.False(stage.Host.Get("MeterMaxOn").Active);
        gauge.SetGaugeValue(20);
        Assert.True(stage.Host.Get("MeterMaxOn").Active);
    }

    [Fact]
    public void The_clock_counts_down_only_during_play_and_reports_its_end_once()
    {
        using var stage = new PuzzleStage();
        int endCount = 0;
        stage.Time.Init(120, () => endCount++);
        Assert.Equal("99", stage.Host.Text("LabelGameSec"));
        stage.Time.Init(3, () => endCount++);
        stage.Host.RunFrames(59);
        Assert.Equal("3", stage.Host.Text("LabelGameSec"));
        stage.Host.RunFrames(3);
        Assert.Equal("2", stage.Host.Text("LabelGameSec"));

        var endedStops = new List<string>();
        stage.Time.SetStopSec(1, () => endedStops.Add("first"));
        stage.Time.SetStopSec(1, () => endedStops.Add("second"));
        stage.Host.RunFrames(59);
        Assert.Equal(["first"], endedStops);
        stage.Host.RunFrames(2);
        Assert.Equal(["first", "second"], endedStops);

        kx_u.SetPause(true);
        stage.Host.RunFrames(200);
        kx_u.SetPause(false);
        Assert.Equal("2", stage.Host.Text("LabelGameSec"));
        stage.Host.RunFrames(300);
        Assert.Equal(1, endCount);
        Assert.Equal(0, stage.Time.GameSec);
        Assert.Equal("0", stage.Host.Text("LabelGameSec"));
    }

    [Theory]
    [InlineData(60, 3)]
    [InlineData(45, 2)]
    [InlineData(30, 1)]
    public void Supporters_appear_every_fifteen_seconds(int seconds, int expectedCount)
    {
        using var stage = new PuzzleStage();
        int countBefore = CountSupporters();
        stage.Time.Init(seconds, null);
        stage.Host.RunFrames(60 * seconds);
        Assert.Equal(expectedCount, CountSupporters() - countBefore);

        int CountSupporters() => stage.Host.LogLines.Count(static line => line.StartsWith("PlayFriendTelop"));
    }
}
