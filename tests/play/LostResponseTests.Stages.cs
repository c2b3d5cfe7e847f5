using Velmira.Tests.Stage;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostResponseTests
{
    const string FirstStage = "stg_01_0001", OrnamentEvent = "evt_0001", RankingEvent = "evt_0002";

    /// <summary>Enough likes to clear <see cref="FirstStage"/>.</summary>
    const int LikesToClear = 100_000;

    StageSteps Stage => new(game);

    /// <summary>Each entry starts at the home screen, sends its request and then closes all messages.</summary>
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
            StageSteps.EndPuzzle(LikesToClear);
            TakeRewards();
        },
        ["story/puzzle_result"] = () =>
        {
            EnterStage(FirstStage);
            game.Tap("StartButton");
            Stage.WaitForPuzzle();
            SendDespiteErrors(static () => StageSteps.EndPuzzle(LikesToClear));
            TakeRewards();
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
        Open("PazzleEntrance");
        Stage.OpenTeamPanel();
    }

    /// <summary>Collects all rewards of the stage.</summary>
    void TakeRewards() => Stage.TakeRewards(static () => Scenes.Active != "Game");
}
