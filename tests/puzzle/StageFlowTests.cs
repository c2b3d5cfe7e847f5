using net;
using Velmira.Server;
using Velmira.Tests.Stage;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Puzzle;

/// <summary>Plays entire stages, from the fade-in to the screen after the result.</summary>
public class StageFlowTests
{
    static PazzleTime Time => SceneObject.Find<PazzleTime>();

    [Theory]
    [InlineData(0)]
    [InlineData(20)]
    public void A_finished_stage_is_rewarded_once(int tension)
    {
        using var game = new StageGame();
        StartStage(game);
        SceneObject.Find<PazzleScore>().AddScore(10_000);
        SceneObject.Find<PazzleTensionGauge>().SetGaugeValue(tension);
        Time.ChangeGameSec(2);

        bool hasRhythmGame = tension > 0;
        if (hasRhythmGame)
        {
            game.Host.RunUntil(() => SceneObject.Find<RhythmMain>() is { Exit: false }, 1200);
            Assert.False(game.Host.Get("PazzleManager").IsShown);
        }

        game.Host.RunUntil(() => StageGame.Result.Root.IsShown, 6000);
        int score = SceneObject.Find<PazzleScore>().Score;
        game.FinishResult("OpenPanel");

        var stateAfter = game.ServerState;
        Assert.Equal(1, stateAfter.Done[MissionCondition.StagesCleared]);
        Assert.Null(stateAfter.Play);
        int likes = stateAfter.Stories.Find(static story => story.storyId == "stg_01_0001")!.highLikePoint;
        if (hasRhythmGame)
            Assert.True(likes > score, "The rhythm game should add a bonus.");
        else
            Assert.Equal(score, likes);
    }

    [Fact]
    public void Actions_on_the_board_count_for_missions_once()
    {
        using var game = new StageGame();
        StartStage(game);
        PazzleSkill.Instance.UseSkill(PazzleSkill.SkillSlotNum.CHARA_0, null);
        SceneObject.Find<PazzleBlockRoot>().BornBombRainbowCnt = 3;
        Time.ChangeGameSec(1);
        game.Host.RunUntil(() => StageGame.Result.Root.IsShown, 6000);
        game.FinishResult("StorySelect");
        Assert.Equal(1, game.ServerState.Done[MissionCondition.SkillsUsed]);
        Assert.Equal(3, game.ServerState.Done[MissionCondition.RainbowNotes]);
        StartStage(game);
        Assert.Equal(0, PazzleSkill.Instance.UseSkillCnt);
        Assert.Equal(0, SceneObject.Find<PazzleBlockRoot>().BornBombRainbowCnt);
    }

    /// <summary>Only the first three tutorial stages have explanations.</summary>
    [Fact]
    public void A_tutorial_stage_without_explanations_starts_immediately()
    {
        using var game = new StageGame();
        PazzleData.TutorialNum = 4;
        NullScene.MoveNextScene("TutorialPazzle");
        game.WaitForScene("TutorialPazzle");
        game.WaitForScene("Game");
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Giving_up_gives_no_rewards_and_allows_a_restart(bool isResponseLost)
    {
        using var game = new StageGame();
        var stateBefore = game.ServerState;
        StartStage(game);
        game.Tap("ButtonPause");
        float timeLeft = Time.GameSec;
        game.Host.RunFrames(120);
        Assert.Equal(timeLeft, Time.GameSec);
        SceneObject.Find<PazzleBlockRoot>().StartFever(play_cutin: false);
        game.Tap("ButtonRetire");
        game.AnswerDialog("No");
        game.Tap("ButtonRetire");
        if (isResponseLost)
            game.Proxy.Fault = new("story/puzzle_result", ReachesServer: true);
        game.AnswerDialog("Yes");
        if (isResponseLost)
        {
            game.Host.RunUntil(() => CommonDialog.Instance.IsOpen());
            game.Proxy.Fault = null;
            game.AnswerDialog("Retry");
        }

        game.WaitForScene("StorySelect");

        var stateAfter = game.ServerState;
        Assert.Null(stateAfter.Play);
        Assert.Equal(stateBefore.Resource.stamina - StageGame.GetStage("stg_01_0001").stamina, stateAfter.Resource.stamina);
        Assert.Equal(stateBefore.Resource.ageageCoin, stateAfter.Resource.ageageCoin);
        Assert.Equal(stateBefore.Resource.exp, stateAfter.Resource.exp);
        Assert.Equal(stateAfter.Resource.stamina, StartupGame.User.Resource.stamina);

        StartStage(game);
        Assert.Equal(1, PazzleBlockGravity.AccelRate);
        Assert.False(SceneObject.Find<PazzleBlockRoot>().IsFever());
        Assert.False(kx_u.GetPause());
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
        game.Host.RunUntil(() => CommonDialog.Instance.IsOpen());
        game.Proxy.Fault = null;
        game.AnswerDialog("GoTitle");
        game.WaitForScene("CoLogo");
        Assert.Equal(0, PazzleData.TutorialNum);
        Assert.Equal(1, PazzleData.SpattackLuckRate[0]);
        Assert.Equal("", SceneGame.GameId);
    }

    static void StartStage(StageGame game)
    {
        game.OpenEntrance();
        game.Tap("StartButton");
        game.WaitForPuzzle();
        game.Host.RunUntil(() => Time.IsBusy(fever_check: true, bomb_check: true));
    }
}
