using Velmira.Tests.Stage;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostAnswerTests
{
    StageSteps Stage => new(world);

    [Fact]
    public void Stages_and_events() => Walk(new()
    {
        ["shop/buy_item"] = () =>
        {
            Enter("stg_01_0001");
            world.Tap("ItemGrid/ItemBase");
            world.Tap("ItemMenu/parts/buy");
            Lose(() => world.Tap("ItemConfirm/parts/yes"));
            world.Tap("ItemBought/parts/ok");
            world.Tap("ItemMenu/parts/use");
        },
        ["story/puzzle_start"] = () =>
        {
            Enter("stg_01_0001");
            Lose(() => world.Tap("StartButton"));
            Stage.AwaitPuzzle();
            EndStage(() => StageSteps.End(100_000));
        },
        ["story/puzzle_result"] = () =>
        {
            Enter("stg_01_0001");
            world.Tap("StartButton");
            Stage.AwaitPuzzle();
            EndStage(() => Lose(static () => StageSteps.End(100_000)));
        },
        ["event/score_attack_event/ranking"] = () =>
        {
            StoryMain.BeginWith("evt_0002");
            Lose(() => Open("StorySelect"));
            Host.Until(static () => StartWorld.CanTap("ScoreEvent/ranking"));
        },
        ["event/collection_event/status"] = () =>
        {
            StoryMain.BeginWith("evt_0001");
            Open("StorySelect");
            Lose(() => world.Tap("CollectionEvent/board"));
            Host.Until(static () => SceneObject.Find("Ornament1") != null);
        },
    });

    void Enter(string stage)
    {
        PazzleEntrance.StoryId = stage;
        Bars.Close();
        NullScene.MoveNextScene("PazzleEntrance");
        Stage.ChooseTeam();
    }

    void EndStage(Action end)
    {
        end();
        Stage.TakeRewards(static () => Scenes.Active != "Game");
    }
}
