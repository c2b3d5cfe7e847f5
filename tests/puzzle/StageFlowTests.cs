using net;
using Velmira.Server;
using Velmira.Tests.Stage;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Puzzle;

/// <summary>Plays entire stages, from the fade-in to the screen after the result.</summary>
public class StageFlowTests
{
    const string FirstStage = "stg_01_0001";

    static PazzleTime Time => SceneObject.Find<PazzleTime>();

    static PazzleBlockRoot Board => SceneObject.Find<PazzleBlockRoot>();

    [Fact]
    public void A_finished_stage_counts_once_and_saves_its_score()
    {
        using var game = new StageGame();
        StartStage(game);
        SceneObject.Find<PazzleScore>().AddScore(10_000);

        Time.ChangeGameSec(2);
        int puzzleScore = TakeRewards(game, nextScene: "OpenPanel");

        Assert.Null(game.ServerState.Play);
        Assert.Equal(1, game.ServerState.Done[MissionCondition.StagesCleared]);
        Assert.Equal(puzzleScore, GetSavedScore(game));
    }

    [Fact]
    public void Full_tension_starts_the_rhythm_game_which_adds_a_bonus()
    {
        using var game = new StageGame();
        StartStage(game);
        SceneObject.Find<PazzleScore>().AddScore(10_000);
        SceneObject.Find<PazzleTensionGauge>().SetGaugeValue(20);

        Time.ChangeGameSec(2);
        game.Host.RunUntil(static () => SceneObject.Find<RhythmMain>() is { Exit: false }, 1200);
        Assert.False(game.Host.Get("PazzleManager").IsShown, "The puzzle should be hidden.");
        int puzzleScore = TakeRewards(game, nextScene: "OpenPanel");

        Assert.Equal(1, game.ServerState.Done[MissionCondition.StagesCleared]);
        Assert.True(GetSavedScore(game) > puzzleScore, "The rhythm game should add a bonus.");
    }

    [Fact]
    public void Skills_and_rainbow_notes_count_for_missions_once()
    {
        using var game = new StageGame();
        StartStage(game);
        PazzleSkill.Instance.UseSkill(PazzleSkill.SkillSlotNum.CHARA_0, null);
        Board.BornBombRainbowCnt = 3;

        Time.ChangeGameSec(1);
        TakeRewards(game, nextScene: "StorySelect");
        Assert.Equal(1, game.ServerState.Done[MissionCondition.SkillsUsed]);
        Assert.Equal(3, game.ServerState.Done[MissionCondition.RainbowNotes]);

        // The next stage must not report them again.
        StartStage(game);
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

        game.WaitForScene("Game");
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Giving_up_costs_the_stamina_and_gives_no_rewards(bool isResponseLost)
    {
        using var game = new StageGame();
        var resourcesBefore = game.ServerState.Resource;
        StartStage(game);

        game.Tap("ButtonPause");
        game.Tap("ButtonRetire");
        if (isResponseLost)
            game.Proxy.Fault = new("story/puzzle_result", ReachesServer: true);
        game.AnswerDialog("Yes");
        if (isResponseLost)
            AnswerError(game, "Retry");
        game.WaitForScene("StorySelect");

        var stateAfter = game.ServerState;
        Assert.Null(stateAfter.Play);
        Assert.Equal(resourcesBefore.stamina - StageGame.GetStage(FirstStage).stamina, stateAfter.Resource.stamina);
        Assert.Equal(resourcesBefore.ageageCoin, stateAfter.Resource.ageageCoin);
        Assert.Equal(resourcesBefore.exp, stateAfter.Resource.exp);
        Assert.Equal(stateAfter.Resource.stamina, StartupGame.User.Resource.stamina);
    }

    [Fact]
    public void After_giving_up_in_a_fever_the_next_stage_starts_normally()
    {
        using var game = new StageGame();
        StartStage(game);
        Board.StartFever(play_cutin: false);
        game.Tap("ButtonPause");
        game.Tap("ButtonRetire");
        // The player can still change her mind.
        game.AnswerDialog("No");
        game.Tap("ButtonRetire");
        game.AnswerDialog("Yes");
        game.WaitForScene("StorySelect");

        StartStage(game);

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
        StartStage(game);
        PazzleData.TutorialNum = 2;
        PazzleData.SpattackLuckRate[0] = 1.5f;

        game.Proxy.Fault = new("story/puzzle_result");
        StageSteps.EndPuzzle(0);
        AnswerError(game, "GoTitle");
        game.WaitForScene("CoLogo");

        Assert.Equal(0, PazzleData.TutorialNum);
        Assert.Equal(1, PazzleData.SpattackLuckRate[0]);
        Assert.Equal("", SceneGame.GameId);
    }

    /// <summary>Starts the first stage and waits until the player can touch the board.</summary>
    static void StartStage(StageGame game)
    {
        game.OpenEntrance(FirstStage);
        game.Tap("StartButton");
        game.WaitForPuzzle();
        game.Host.RunUntil(static () => Time.IsRunningOutsideFever);
    }

    /// <summary>Takes all rewards on the result screen and waits for the next scene. Returns the puzzle's score.</summary>
    static int TakeRewards(StageGame game, string nextScene)
    {
        game.Host.RunUntil(static () => StageGame.Result.Root.IsShown, 6000);
        int puzzleScore = SceneObject.Find<PazzleScore>().Score;
        game.FinishResult(nextScene);
        return puzzleScore;
    }

    static int GetSavedScore(StageGame game) =>
        game.ServerState.Stories.Find(static story => story.storyId == FirstStage)!.highLikePoint;

    /// <summary>Waits for an error, restores the connection and chooses a button in the error dialog.</summary>
    static void AnswerError(StageGame game, string button)
    {
        game.Host.RunUntil(static () => CommonDialog.Instance.IsOpen());
        game.Proxy.Fault = null;
        game.AnswerDialog(button);
    }
}
