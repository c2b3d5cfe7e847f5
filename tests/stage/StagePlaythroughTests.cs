using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Stage;

/// <summary>Plays through a stage, from the entrance to the screen after the result.</summary>
public class StagePlaythroughTests
{
    [Theory]
    [InlineData("")]
    [InlineData("shop/buy_item")]
    [InlineData("story/puzzle_start")]
    [InlineData("story/puzzle_result")]
    public void Lost_response_does_not_repeat_the_cost_or_rewards_of_a_stage(string lostPath)
    {
        using var game = new StageGame();
        var stateBefore = game.ServerState;
        var stage = StageGame.GetStage("stg_01_0001");
        var offer = WebMasterData.Instance.Master.masterItemShop.Find(static row => row.item_id == "pit_0001")!;
        // The player buys some items and uses one.
        int itemsLeft = stateBefore.Items["pit_0001"] + offer.item_count - 1;
        // Add a second offer for the same item.
        WebMasterData.Instance.Master.masterItemShop.Add(new() { id = "more", item_id = "pit_0001", data_type = DataType.InUse });
        game.OpenEntrance();
        if (lostPath != "")
            game.Proxy.Fault = new(lostPath, ReachesServer: true);

        game.Tap("ItemGrid/ItemBase");
        game.Tap("ItemMenu/parts/buy");
        game.Tap("ItemConfirm/parts/yes");
        RetryIfLost("shop/buy_item");
        game.Tap("ItemBought/parts/ok");
        game.Tap("ItemMenu/parts/use");
        game.Host.RunUntil(() => !game.Host.Get("MaskBg").IsShown);
        Assert.Equal($"×{itemsLeft}", game.Host.Text("ItemGrid/ItemBase"));
        Assert.Equal($"×{itemsLeft + 1}", game.Host.Get("ItemGrid").Children[^1].Get<PazzleEntranceSkillItemCell>().Count.Text);

        game.Tap("StartButton");
        RetryIfLost("story/puzzle_start");
        game.WaitForPuzzle();
        Assert.Equal(["pit_0001"], PazzleManager.SkillItem);
        var start = PazzleEntrance.ServerParam!;
        int boxIndex = start.friendRewards.FindIndex(static reward => reward.itemType != ItemKind.SkillItem);
        StageSteps.EndPuzzle(stage.rank_b_like_point, [boxIndex, start.friendRewards.Count]);
        RetryIfLost("story/puzzle_result");
        var shownRewards = game.FinishResult("OpenPanel");

        string[] expectedRewards =
        [
            "ランクアップ！", $"はじめてクリア！ ダイヤ　×{stage.first_gift_count}", "ランクのごほうび", "ランクのごほうび",
            "ギャラリーのピース ギャラリーのピースを手に入れた！",
        ];
        Assert.Equal(expectedRewards, shownRewards.Take(5).Select(Shorten));

        var stateAfter = game.ServerState;
        Assert.Equal(itemsLeft, stateAfter.Items["pit_0001"]);
        Assert.Equal(stateBefore.Resource.rank + 1, stateAfter.Resource.rank);
        Assert.Equal(stateBefore.Resource.freeJewel + stage.first_gift_count, stateAfter.Resource.freeJewel);
        Assert.Null(stateAfter.Play);

        RewardInfo[] rewards = [start.friendRewards[boxIndex], start.doramaReward];
        int coinsFromBoxes = rewards.Where(static reward => reward.itemId == ItemIds.Coins).Sum(static reward => reward.count);
        const int CoinsFromPuzzle = 300;
        int coinsEarned = CoinsFromPuzzle + coinsFromBoxes + stage.rank_c_first_gift_count;
        Assert.Equal(stateBefore.Resource.ageageCoin - offer.cost_item_count + coinsEarned, stateAfter.Resource.ageageCoin);

        // The game has the same data as the server.
        Assert.Equal(stateAfter.Resource.ageageCoin, StartupGame.User.Resource.ageageCoin);
        Assert.Equal(stateAfter.Resource.exp, StartupGame.User.Resource.exp);
        Assert.Equal(itemsLeft, StartupGame.User.ItemInfo.Single(static item => item.itemId == "pit_0001").count);
        Assert.Equal(stateAfter.Cards.Count, CharacterData.Instance.GetCharaCount());

        void RetryIfLost(string path)
        {
            if (lostPath != path)
                return;
            game.Host.RunUntil(() => CommonDialog.Instance.IsOpen());
            game.Proxy.Fault = null;
            game.AnswerDialog("Retry");
        }

        static string Shorten(string title) => title.StartsWith("ランク") ? title.Split(' ')[0] : title;
    }

    [Fact]
    public void Restarting_the_game_ends_the_stage_and_the_next_one_counts()
    {
        using var game = new StageGame();
        int stamina = game.ServerState.Resource.stamina;
        game.OpenEntrance();
        game.Tap("StartButton");
        game.WaitForPuzzle();
        int staminaCost = stamina - game.ServerState.Resource.stamina;
        game.Restart();
        game.OpenEntrance();
        game.Tap("StartButton");
        game.WaitForPuzzle();
        Assert.Equal(stamina - 2 * staminaCost, game.ServerState.Resource.stamina);
        StageSteps.EndPuzzle(100_000);
        game.Host.RunUntil(() => game.ServerState.Play == null);
        Assert.Equal(100_000, game.ServerState.Stories.Single(static story => story.storyId == "stg_01_0001").highLikePoint);
    }

    [Fact]
    public void Giving_up_reports_no_rewards()
    {
        using var game = new StageGame();
        game.OpenEntrance();
        game.Tap("StartButton");
        game.WaitForPuzzle();
        SceneObject.Find<PazzlePause>().RequestPazzleRetire();
        game.Host.RunUntil(() => game.ServerState.Play == null);
        string request = game.Proxy.Requests.Last().Body;
        Assert.Contains("\"endState\":0,\"isPerfect\":0,\"isDorama\":0,\"rewards\":[],\"collectionEventItems\":[]", request);
        Assert.DoesNotContain("null", request);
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
    public void The_tutorial_locks_the_first_idols_but_not_empty_slots()
    {
        using var game = new StageGame();
        game.OpenEntrance("stg_50_0002");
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
        game.StartAndEndPuzzle(100_000, [0, 1, 2]);
        game.Host.RunUntil(() => game.ServerState.Play == null);
        var savedState = game.ServerState;
        game.Restart();
        Assert.Equal(savedState.Resource.ageageCoin, StartupGame.User.Resource.ageageCoin);
        Assert.Equal(savedState.Resource.exp, StartupGame.User.Resource.exp);
        Assert.Equal(savedState.Cards.Count, CharacterData.Instance.GetCharaCount());
        Assert.Equal(savedState.Items.Values.Sum(), StartupGame.User.ItemInfo.Sum(static item => item.count));
    }
}
