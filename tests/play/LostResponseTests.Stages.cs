using Velmira.Tests.Stage;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostResponseTests
{
    const string FirstStage = "stg_01_0001", OrnamentEvent = "evt_0001", RankingEvent = "evt_0002";

    /// <summary>Enough likes to clear <see cref="FirstStage"/>.</summary>
    const int LikesToClear = 100_000;

    StageSteps Stage => new(game);

    /// <summary>
    /// Each entry goes from the home screen to the action that sends the request, and then closes all messages.
    /// </summary>
    [Fact]
    public void Stage_and_event_requests_succeed_despite_connection_errors() => TestRequests(new()
    {
        ["shop/buy_item"] = () =>
        {
            EnterStage(FirstStage);
            game.Tap("ItemGrid/ItemBase");
            game.Tap("ItemMenu/parts/buy");
            SendDespiteErrors(() => game.Tap("ItemConfirm/parts/yes"));
            game.Tap("ItemBought/parts/ok");
            game.Tap("ItemMenu/parts/use");
        },
        ["story/puzzle_start"] = () =>
        {
            EnterStage(FirstStage);
            SendDespiteErrors(() => game.Tap("StartButton"));
            Stage.WaitForPuzzle();
            FinishStage(() => StageSteps.EndPuzzle(LikesToClear));
        },
        ["story/puzzle_result"] = () =>
        {
            EnterStage(FirstStage);
            game.Tap("StartButton");
            Stage.WaitForPuzzle();
            FinishStage(() => SendDespiteErrors(static () => StageSteps.EndPuzzle(LikesToClear)));
        },
        ["event/score_attack_event/ranking"] = () =>
        {
            StoryMain.SetStartEvent(RankingEvent);
            SendDespiteErrors(() => Open("StorySelect"));
            Host.RunUntil(static () => StartupGame.CanTap("ScoreEvent/ranking"));
        },
        ["event/collection_event/status"] = () =>
        {
            StoryMain.SetStartEvent(OrnamentEvent);
            Open("StorySelect");
            SendDespiteErrors(() => game.Tap("CollectionEvent/board"));
            Host.RunUntil(static () => SceneObject.Find("Ornament1") != null);
        },
    });

    /// <summary>Opens the stage's entrance and selects a team.</summary>
    void EnterStage(string stage)
    {
        PazzleEntrance.StoryId = stage;
        Bars.Close();
        NullScene.MoveNextScene("PazzleEntrance");
        Stage.OpenTeamPanel();
    }

    /// <summary>Ends the puzzle and collects all rewards.</summary>
    void FinishStage(Action endPuzzle)
    {
        endPuzzle();
        Stage.TakeRewards(static () => Scenes.Active != "Game");
    }
}
