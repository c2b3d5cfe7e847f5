using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Stage;

/// <summary>Plays through a stage, from the entrance to the screen after the result.</summary>
public class StagePlaythroughTests
{
    const string Item = ItemIds.TensionUp;

    /// <param name="lostPath">The request whose response is lost, or "" if there are no network errors.</param>
    [Theory]
    [InlineData("")]
    [InlineData("shop/buy_item")]
    [InlineData("story/puzzle_start")]
    [InlineData("story/puzzle_result")]
    public void Lost_response_does_not_repeat_the_cost_or_rewards_of_a_stage(string lostPath)
    {
        using var game = new StageGame();
        var stateBefore = game.ServerState;
        var stage = StageGame.GetStage();
        var offer = WebMasterData.Instance.Master.masterItemShop.Find(static row => row.item_id == Item)!;
        game.OpenEntrance();
        if (lostPath != "")
            game.Proxy.Fault = new(lostPath, ReachesServer: true);

        // Buy and use an item.
        game.Tap("ItemGrid/ItemBase");
        game.Tap("ItemMenu/parts/buy");
        game.Tap("ItemConfirm/parts/yes");
        RetryIfLost("shop/buy_item");
        game.Tap("ItemBought/parts/ok");
        game.Tap("ItemMenu/parts/use");
        game.Host.RunUntil(() => !game.Host.Get("MaskBg").IsShown);

        game.Tap("StartButton");
        RetryIfLost("story/puzzle_start");
        game.WaitForPuzzle();
        Assert.Equal([Item], PazzleManager.SkillItem);

        // Pick up a box without a skill item, so that the number of items stays the same, and the box from the stage drama.
        var start = PazzleEntrance.ServerParam!;
        int boxIndex = start.friendRewards.FindIndex(static reward => reward.itemType != ItemKind.SkillItem);
        int dramaBoxIndex = start.friendRewards.Count;
        StageSteps.EndPuzzle(stage.rank_b_like_point, [boxIndex, dramaBoxIndex]);
        RetryIfLost("story/puzzle_result");
        var shownRewards = game.FinishResult("OpenPanel");

        string[] expectedTitles = ["ランクアップ！", "はじめてクリア！", "ランクのごほうび", "ランクのごほうび", "ギャラリーのピース"];
        Assert.Equal(expectedTitles, shownRewards.Take(5).Select(static reward => reward.Split(' ')[0]));
        Assert.Contains($"はじめてクリア！ ダイヤ　×{stage.first_gift_count}", shownRewards);
        Assert.Contains("ギャラリーのピース ギャラリーのピースを手に入れた！", shownRewards);

        var stateAfter = game.ServerState;
        Assert.Null(stateAfter.Play);
        Assert.Equal(stateBefore.Items[Item] + offer.item_count - 1, stateAfter.Items[Item]);
        Assert.Equal(stateBefore.Resource.rank + 1, stateAfter.Resource.rank);
        Assert.Equal(stateBefore.Resource.freeJewel + stage.first_gift_count, stateAfter.Resource.freeJewel);

        // The reward for rank C is coins, too.
        RewardInfo[] boxes = [start.friendRewards[boxIndex], start.doramaReward];
        int coinsFromBoxes = boxes.Where(static reward => reward.itemId == ItemIds.Coins).Sum(static reward => reward.count);
        int coinsEarned = StageSteps.CoinsFromPuzzle + coinsFromBoxes + stage.rank_c_first_gift_count;
        Assert.Equal(stateBefore.Resource.ageageCoin - offer.cost_item_count + coinsEarned, stateAfter.Resource.ageageCoin);

        AssertGameHas(stateAfter);

        void RetryIfLost(string path)
        {
            if (lostPath != path)
                return;
            game.Host.RunUntil(() => CommonDialog.Instance.IsOpen());
            game.Proxy.Fault = null;
            game.AnswerDialog("Retry");
        }
    }

    [Fact]
    public void Bought_item_is_added_to_all_its_offers_and_a_used_item_is_deducted_from_one()
    {
        using var game = new StageGame();
        int itemsBefore = game.ServerState.Items[Item];
        var offers = WebMasterData.Instance.Master.masterItemShop;
        int itemsAfterPurchase = itemsBefore + offers.Find(static row => row.item_id == Item)!.item_count;
        offers.Add(new() { id = "second offer", item_id = Item, data_type = DataType.InUse });
        game.OpenEntrance();

        game.Tap("ItemGrid/ItemBase");
        game.Tap("ItemMenu/parts/buy");
        game.Tap("ItemConfirm/parts/yes");
        game.Tap("ItemBought/parts/ok");
        game.Tap("ItemMenu/parts/use");
        game.Host.RunUntil(() => !game.Host.Get("MaskBg").IsShown);

        var cells = game.Host.Get("ItemGrid").Children;
        Assert.Equal($"×{itemsAfterPurchase - 1}", GetCount(cells[0]));
        Assert.Equal($"×{itemsAfterPurchase}", GetCount(cells[^1]));

        static string GetCount(SceneObject cell) => cell.Get<PazzleEntranceSkillItemCell>().Count.Text;
    }

    [Fact]
    public void Stage_interrupted_by_a_restart_costs_stamina_but_does_not_block_the_next_one()
    {
        const int Score = 100_000;
        using var game = new StageGame();
        int staminaBefore = game.ServerState.Resource.stamina;

        game.StartStage();
        game.Restart();
        game.StartStage();
        Assert.Equal(staminaBefore - (2 * StageGame.GetStage().stamina), game.ServerState.Resource.stamina);

        StageSteps.EndPuzzle(Score);
        game.Host.RunUntil(() => game.ServerState.Play == null);
        Assert.Equal(Score, game.GetSavedScore());
    }

    [Fact]
    public void Giving_up_reports_no_rewards()
    {
        using var game = new StageGame();
        game.StartStage();

        SceneObject.Find<PazzlePause>().RequestPazzleRetire();
        game.Host.RunUntil(() => game.ServerState.Play == null);

        string request = game.Proxy.Requests.Last().Body;
        // Lists without entries must be empty, not null.
        Assert.DoesNotContain("null", request);
        var result = RecordJson.Read<RequestStoryPuzzleResult>(request);
        Assert.Equal(EndState.GivenUp, result.endState);
        Assert.Equal(0, result.isPerfect);
        Assert.Equal(0, result.isDorama);
        Assert.Empty(result.rewards);
        Assert.Empty(result.collectionEventItems);
    }

    [Fact]
    public void Viewing_a_team_card_does_not_show_the_footer()
    {
        using var game = new StageGame();
        game.OpenEntrance();

        game.Tap("editor/stage/b_slot_0");
        game.Tap("CharacterWindow/PanelTexChara/SpriteChara");
        game.Tap("StatusRoot/RootStatus/ButtonBack");
        game.Host.RunFrames(60);

        Assert.False(StartupGame.CanTap("Footer/Frame/Buttons/Home"));
    }

    [Fact]
    public void The_tutorial_locks_the_first_team_but_not_the_empty_next_one()
    {
        const string TutorialStage = "stg_50_0002";
        using var game = new StageGame();
        game.OpenEntrance(TutorialStage);
        Assert.False(game.Host.Get("b_slot_0").Get<Button>().Enabled);

        game.Tap("editor/ButtonRight");
        game.Tap("b_slot_0");

        game.Host.RunUntil(static () => SceneObject.Find<CharacterList>().IsOpen());
    }

    [Fact]
    public void Tapping_an_item_blocks_all_other_buttons()
    {
        using var game = new StageGame();
        game.OpenEntrance();
        Assert.True(StartupGame.CanTap("editor/stage/b_slot_0"));

        game.Tap("ItemGrid/ItemBase");

        Assert.False(StartupGame.CanTap("editor/stage/b_slot_0"));
    }

    [Fact]
    public void Saved_rewards_survive_a_restart_before_the_result()
    {
        using var game = new StageGame();
        game.OpenEntrance();
        game.StartAndEndPuzzle(100_000, boxes: [0, 1, 2]);
        game.Host.RunUntil(() => game.ServerState.Play == null);
        var savedState = game.ServerState;

        game.Restart();

        AssertGameHas(savedState);
    }

    /// <summary>Checks that the game shows the same coins, experience, cards and items as the server has saved.</summary>
    static void AssertGameHas(PlayerState savedState)
    {
        Assert.Equal(savedState.Resource.ageageCoin, StartupGame.User.Resource.ageageCoin);
        Assert.Equal(savedState.Resource.exp, StartupGame.User.Resource.exp);
        Assert.Equal(savedState.Cards.Count, CharacterData.Instance.GetCharaCount());
        Assert.Equal(savedState.Items.Values.Sum(), StartupGame.User.ItemInfo.Sum(static item => item.count));
    }
}
