using Velmira.Tests.Stage;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostResponseTests
{
    StageSteps Stage => new(game);

    [Fact]
    public void Stage_and_event_requests_survive_lost_responses() => TestRequests(new()
    {
        ["shop/buy_item"] = () =>
        {
            EnterStage("stg_01_0001");
            game.Tap("ItemGrid/ItemBase");
            game.Tap("ItemMenu/parts/buy");
            LoseResponses(() => game.Tap("ItemConfirm/parts/yes"));
            game.Tap("ItemBought/parts/ok");
            game.Tap("ItemMenu/parts/use");
        },
        ["story/puzzle_start"] = () =>
        {
            EnterStage("stg_01_0001");
            LoseResponses(() => game.Tap("StartButton"));
            Stage.WaitForPuzzle();
            EndStage(() => StageSteps.EndPuzzle(100_000));
        },
        ["story/puzzle_result"] = () =>
        {
            EnterStage("stg_01_0001");
            game.Tap("StartButton");
            Stage.WaitForPuzzle();
            EndStage(() => LoseResponses(static () => StageSteps.EndPuzzle(100_000)));
        },
        ["event/score_attack_event/ranking"] = () =>
        {
            StoryMain.SetStartEvent("evt_0002");
            LoseResponses(() => Open("StorySelect"));
            Host.RunUntil(static () => StartupGame.CanTap("ScoreEvent/ranking"));
        },
        ["event/collection_event/status"] = () =>
        {
            StoryMain.SetStartEvent("evt_0001");
            Open("StorySelect");
            LoseResponses(() => game.Tap("CollectionEvent/board"));
            Host.RunUntil(static () => SceneObject.Find("Ornament1") != null);
        },
    });

    void EnterStage(string stage)
    {
        PazzleEntrance.StoryId = stage;
        Bars.Close();
        NullScene.MoveNextScene("PazzleEntrance");
        Stage.OpenTeamPanel();
    }

    void EndStage(Action end)
    {
        end();
        Stage.TakeRewards(static () => Scenes.Active != "Game");
    }
}
