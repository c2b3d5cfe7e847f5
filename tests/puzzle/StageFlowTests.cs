using Velmira.Server;
using Velmira.Tests.Stage;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Puzzle;

/// <summary>A stage in its container, from the curtain to the screen after it.</summary>
public class StageFlowTests
{
    static PazzleTime Time => SceneObject.Find<PazzleTime>();

    [Theory]
    [InlineData(0)]
    [InlineData(20)]
    public void A_stage_is_played_to_the_end_and_paid_once(int tension)
    {
        using var game = new StageGame();
        Begin(game);
        PazzleSkill.Instance.UseSkill(PazzleSkill.SkillSlotNum.CHARA_0, null);
        SceneObject.Find<PazzleScore>().AddScore(10_000);
        SceneObject.Find<PazzleTensionGauge>().SetGaugeValue(tension);
        Assert.Equal(tension > 0, game.Host.Get("MeterMaxOn").Active);
        SceneObject.Find<PazzleBlockRoot>().BornBombRainbowCnt = 3;
        (PazzleEntrance.PazzleClearScenario, PazzleEntrance.PazzleNoClearScenario) = ("clear", "retry");
        Time.ChangeGameSec(2);

        if (tension > 0)
        {
            game.Host.Until(() => SceneObject.Find<RhythmMain>() is { Exit: false }, 1200);
            Assert.False(game.Host.Get("PazzleManager").Shown);
        }
        game.Host.Until(() => StageGame.Result.Root.Shown, 6000);
        Assert.Equal(("clear", ""), (PazzleEntrance.PazzleClearScenario, PazzleEntrance.PazzleNoClearScenario));
        int score = SceneObject.Find<PazzleScore>().Score;
        game.Leave("OpenPanel");

        var stored = game.Stored;
        Assert.Equal((1, 3), (stored.Done[MissionCondition.StagesCleared], stored.Done[MissionCondition.RainbowNotes]));
        Assert.Null(stored.Play);
        int likes = stored.Stories.Find(static story => story.storyId == "stg_01_0001")!.highLikePoint;
        Assert.True(tension > 0 ? likes > score : likes == score, $"{likes} of {score}");
        Begin(game);
        Assert.Equal((1, 0), (stored.Done[MissionCondition.SkillsUsed], PazzleSkill.Instance.UseSkillCnt));
    }

    /// <summary>The stages from the fourth on have nothing to explain.</summary>
    [Fact]
    public void A_practice_stage_without_explanations_begins_at_once()
    {
        using var game = new StageGame();
        PazzleData.TutorialNum = 4;
        NullScene.MoveNextScene("TutorialPazzle");
        game.See("TutorialPazzle");
        game.See("Game");
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_gives_up_keeps_nothing_but_can_begin_again(bool lost)
    {
        using var game = new StageGame();
        var before = game.Stored;
        Begin(game);
        game.Tap("ButtonPause");
        float left = Time.GameSec;
        game.Host.Frames(120);
        Assert.Equal(left, Time.GameSec);
        SceneObject.Find<PazzleBlockRoot>().StartFever(false);
        game.Tap("ButtonRetire");
        game.Answer("No");
        game.Tap("ButtonRetire");
        if (lost)
            game.Wire.Trouble = new("story/puzzle_result", Arrives: true);
        game.Answer("Yes");
        if (lost)
        {
            game.Host.Until(() => CommonDialog.Instance.IsOpen());
            game.Wire.Trouble = null;
            game.Answer("Retry");
        }
        game.See("StorySelect");

        var stored = game.Stored;
        Assert.Null(stored.Play);
        Assert.Equal(before.Resource.stamina - StageGame.StageRow("stg_01_0001").stamina, stored.Resource.stamina);
        Assert.Equal((before.Resource.ageageCoin, before.Resource.exp), (stored.Resource.ageageCoin, stored.Resource.exp));
        Assert.Equal(stored.Resource.stamina, StartWorld.User.Resource.stamina);

        Begin(game);
        Assert.Equal((1, false, false), (PazzleBlockGravity.AccelRate, SceneObject.Find<PazzleBlockRoot>().IsFever(), kx_u.GetPause()));
        game.Host.Frames(60);
        Assert.InRange(Time.GameSec, 55, 59.5f);
    }

    [Fact]
    public void Nothing_of_a_stage_is_left_when_its_result_fails()
    {
        using var game = new StageGame();
        Begin(game);
        (PazzleData.TutorialNum, PazzleData.SpattackLuckRate[0]) = (2, 1.5f);
        game.Wire.Trouble = new("story/puzzle_result");
        StageSteps.End(0);
        game.Host.Until(() => CommonDialog.Instance.IsOpen());
        game.Wire.Trouble = null;
        game.Answer("GoTitle");
        game.See("CoLogo");
        Assert.Equal((0, 1f, ""), (PazzleData.TutorialNum, PazzleData.SpattackLuckRate[0], SceneGame.GameId));
    }

    static void Begin(StageGame game)
    {
        game.Enter();
        game.Tap("StartButton");
        game.AwaitPuzzle();
        game.Host.Until(() => Time.IsBusy(true, true));
    }
}
