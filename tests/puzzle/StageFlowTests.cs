using net;
using Velmira.Server;
using Velmira.Tests.Stage;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Puzzle;

/// <summary>Plays entire stages, from the fade-in to the screen after the result.</summary>
public class StageFlowTests
{
    /// <summary>More than enough to clear the first stage.</summary>
    const int HighScore = 10_000;

    static PazzleTime Time => SceneObject.Find<PazzleTime>();

    static PazzleBlockRoot Board => SceneObject.Find<PazzleBlockRoot>();

    static PazzleScore Score => SceneObject.Find<PazzleScore>();

    [Fact]
    public void A_finished_stage_counts_once_and_saves_its_score()
    {
        using var game = new StageGame();
        StartPuzzle(game);
        Score.AddScore(HighScore);

        LetTimeRunOut();
        WaitForResult(game);
        int puzzleScore = Score.Score;
        game.FinishResult("OpenPanel");

        Assert.Null(game.ServerState.Play);
        Assert.Equal(1, game.ServerState.MissionCounters[MissionCondition.StagesCleared]);
        Assert.Equal(puzzleScore, game.GetSavedScore());
    }

    [Fact]
    public void Full_tension_starts_the_rhythm_game_which_adds_a_bonus()
    {
        using var game = new StageGame();
        StartPuzzle(game);
        Score.AddScore(HighScore);
        var tension = SceneObject.Find<PazzleTensionGauge>();
        tension.SetGaugeValue(tension.MeterMax);

        LetTimeRunOut();
        // Wait for the rhythm game.
        game.Host.RunUntil(static () => SceneObject.Find<RhythmMain>() is { Exit: false }, 1200);
        Assert.False(game.Host.Get("PazzleManager").IsShown, "The puzzle should be hidden.");
        WaitForResult(game);
        int puzzleScore = Score.Score;
        game.FinishResult("OpenPanel");

        Assert.Equal(1, game.ServerState.MissionCounters[MissionCondition.StagesCleared]);
        Assert.True(game.GetSavedScore() > puzzleScore, "The rhythm game should add a bonus.");
    }

    [Fact]
    public void Skills_and_rainbow_notes_count_for_missions_once()
    {
        const int RainbowNotes = 3;
        using var game = new StageGame();
        StartPuzzle(game);
        PazzleSkill.Instance.UseSkill(PazzleSkill.SkillSlotNum.CHARA_0, null);
        Board.BornBombRainbowCnt = RainbowNotes;

        LetTimeRunOut();
        WaitForResult(game);
        game.FinishResult("StorySelect");
        Assert.Equal(1, game.ServerState.MissionCounters[MissionCondition.SkillsUsed]);
        Assert.Equal(RainbowNotes, game.ServerState.MissionCounters[MissionCondition.RainbowNotes]);

        // The next stage must not report them again.
        StartPuzzle(game);
        Assert.Equal(0, PazzleSkill.Instance.UseSkillCnt);
        Assert.Equal(0, Board.BornBombRainbowCnt);
    }

    [Fact]
    public void A_tutorial_stage_without_explanations_starts_immediately()
    {
        const int ExplainedStages = 3;
        using var game = new StageGame();
        PazzleData.TutorialNum = ExplainedStages + 1;

        NullScene.MoveNextScene("TutorialPazzle");
        game.WaitForScene("TutorialPazzle");

        // The player doesn't have to tap anything.
        game.WaitForScene("Game");
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Giving_up_costs_the_stamina_and_gives_no_rewards(bool isResponseLost)
    {
        using var game = new StageGame();
        var resourcesBefore = game.ServerState.Resource;
        StartPuzzle(game);

        game.Proxy.Fault = isResponseLost ? new(StageGame.ResultPath, ReachesServer: true) : null;
        GiveUp(game);
        if (isResponseLost)
            game.RetryFailedRequest();
        game.WaitForScene("StorySelect");

        var result = game.GetSentResult();
        Assert.Equal(EndState.GivenUp, result.endState);
        Assert.Equal(0, result.isPerfect);
        Assert.Equal(0, result.isDorama);
        Assert.Empty(result.rewards);
        Assert.Empty(result.collectionEventItems);
        Assert.Empty(result.gatherRankingEventItem);

        var stateAfter = game.ServerState;
        Assert.Null(stateAfter.Play);
        Assert.Equal(resourcesBefore.stamina - StageGame.GetStage().stamina, stateAfter.Resource.stamina);
        Assert.Equal(resourcesBefore.ageageCoin, stateAfter.Resource.ageageCoin);
        Assert.Equal(resourcesBefore.exp, stateAfter.Resource.exp);
        Assert.Equal(stateAfter.Resource.stamina, StartupGame.User.Resource.stamina);
    }

    [Fact]
    public void A_player_who_decides_not_to_give_up_can_continue()
    {
        using var game = new StageGame();
        StartPuzzle(game);

        game.Tap("ButtonPause");
        game.Tap("ButtonRetire");
        game.AnswerDialog("No");
        game.Tap("ButtonClose");

        game.Host.RunUntil(static () => Time.IsRunningOutsideFever);
    }

    [Fact]
    public void After_giving_up_in_a_fever_the_next_stage_starts_normally()
    {
        using var game = new StageGame();
        StartPuzzle(game);
        Board.StartFever(play_cutin: false);
        GiveUp(game);
        game.WaitForScene("StorySelect");

        StartPuzzle(game);

        Assert.False(Board.IsFever());
        Assert.Equal(1, PazzleBlockGravity.AccelRate);
        Assert.False(kx_u.GetPause());
        // The clock starts at 60 seconds.
        game.Host.RunFrames(60);
        Assert.InRange(Time.GameSec, 55, 59.5f);
    }

    [Fact]
    public void Returning_to_the_title_after_a_failed_result_resets_the_stage_data()
    {
        using var game = new StageGame();
        StartPuzzle(game);
        PazzleData.TutorialNum = 2;
        PazzleData.SpattackLuckRate[0] = 1.5f;

        game.Proxy.Fault = new(StageGame.ResultPath);
        StageSteps.EndPuzzle(score: 0);
        game.AnswerDialog("GoTitle");
        game.WaitForScene("CoLogo");

        Assert.Equal(0, PazzleData.TutorialNum);
        Assert.Equal(1, PazzleData.SpattackLuckRate[0]);
        Assert.Equal("", SceneGame.GameId);
    }

    /// <summary>Starts the first stage and waits until the player can touch the board.</summary>
    static void StartPuzzle(StageGame game)
    {
        game.StartStage();
        game.Host.RunUntil(static () => Time.IsRunningOutsideFever);
    }

    /// <summary>Sets the clock to the last second.</summary>
    static void LetTimeRunOut() => Time.ChangeGameSec(1);

    static void WaitForResult(StageGame game) => game.Host.RunUntil(static () => StageGame.Result.Root.IsShown, 6000);

    static void GiveUp(StageGame game)
    {
        game.Tap("ButtonPause");
        game.Tap("ButtonRetire");
        game.AnswerDialog("Yes");
    }
}
