using net;
using Velmira.Server;
using Velmira.Tests.Play;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Stage;

/// <summary>Plays through a stage, from the entrance to the screen after the result.</summary>
public class StagePlaythroughTests
{
    const string Item = ItemIds.TensionUp;

    /// <summary>Honomi leads the team, and both other members give a bonus for her pieces, too.</summary>
    [Fact]
    public void Bonuses_of_all_team_members_for_the_same_piece_add_up()
    {
        const int Honomi = 1;
        using var game = new StageGame();

        game.OpenEntrance();

        int friendBonuses = CharacterData.Instance.Team.Friends.Single(static bonus => bonus.PieceId == Honomi).Level;
        int totalBonus = PazzleData.FriendPiece.Single(static bonus => bonus.PieceId == Honomi).Level;
        Assert.Equal(CharacterWindow.OwnPieceBonus + friendBonuses, totalBonus);
    }

    /// <summary>The player buys an item, uses it in the stage and clears the stage for the first time.</summary>
    /// <param name="lostPath">The request whose response is lost, or "" if there are no network errors.</param>
    [Theory]
    [InlineData("")]
    [InlineData("shop/buy_item")]
    [InlineData("story/puzzle_start")]
    [InlineData(StageGame.ResultPath)]
    public void Costs_and_rewards_of_a_stage_count_once_even_if_a_response_is_lost(string lostPath)
    {
        using var game = new StageGame();
        var stateBefore = game.ServerState;
        var stage = StageGame.GetStage();
        var offer = WebMasterData.Instance.Master.masterItemShop.Find(static row => row.item_id == Item)!;
        game.OpenEntrance();
        if (lostPath != "")
            game.Proxy.Fault = new(lostPath, ReachesServer: true);

        BuyItem(game);
        RetryIfLost("shop/buy_item");
        UseBoughtItem(game);
        int itemsLeft = stateBefore.Items[Item] + offer.item_count - 1;
        Assert.Equal($"×{itemsLeft}", game.Host.Text("ItemGrid/ItemBase"));

        game.Tap("StartButton");
        RetryIfLost("story/puzzle_start");
        game.WaitForPuzzle();
        Assert.Equal([Item], PazzleManager.SkillItem);

        // Pick up the box from the stage drama, and one without a skill item, so that the item count stays the same.
        var start = PazzleEntrance.ServerParam!;
        int boxIndex = start.friendRewards.FindIndex(static reward => reward.itemType != ItemKind.SkillItem);
        int dramaBoxIndex = start.friendRewards.Count;
        StageSteps.EndPuzzle(stage.rank_a_like_point, [boxIndex, dramaBoxIndex]);
        RetryIfLost(StageGame.ResultPath);
        var shownRewards = game.FinishResult("OpenPanel");

        string[] expectedRewards =
            ["ランクアップ！", $"はじめてクリア！ ダイヤ　×{stage.first_gift_count}", "ランクのごほうび", "ギャラリーのピース ギャラリーのピースを手に入れた！"];
        Assert.All(expectedRewards, (reward, i) => Assert.StartsWith(reward, shownRewards[i]));

        var stateAfter = game.ServerState;
        Assert.Null(stateAfter.Play);
        Assert.Equal(itemsLeft, stateAfter.Items[Item]);
        Assert.Equal(stateBefore.Resource.rank + 1, stateAfter.Resource.rank);
        Assert.Equal(stateBefore.Resource.freeJewel + stage.first_gift_count, stateAfter.Resource.freeJewel);

        int coinsFromBoxes = CountCoins(start.friendRewards[boxIndex]) + CountCoins(start.doramaReward);
        int coinsEarned = StageSteps.CoinsFromPuzzle + coinsFromBoxes + StagePlay.FirstClearCoins;
        Assert.Equal(stateBefore.Resource.ageageCoin - offer.cost_item_count + coinsEarned, stateAfter.Resource.ageageCoin);

        GameData.AssertMatchesServer(stateAfter);

        void RetryIfLost(string path)
        {
            if (lostPath == path)
                game.RetryFailedRequest();
        }

        static int CountCoins(RewardInfo reward) => reward.itemId == ItemIds.Coins ? reward.count : 0;
    }

    /// <summary>With too many cards, the player has to remove some or buy more space, because stages can give cards.</summary>
    [Theory]
    [InlineData(0, null, "Game")]
    [InlineData(1, "Team", "CharaMenu")]
    [InlineData(1, "Shop", "Shop")]
    public void Too_many_cards_lead_to_the_card_menu_or_the_shop_instead_of_the_stage(int excessCards, string? button, string expectedScene)
    {
        using var game = new StageGame();
        game.OpenEntrance();
        StartupGame.User.CardBoxMax = CharacterData.Instance.GetIdolCount() - excessCards;

        game.Tap("StartButton");
        if (button != null)
            game.AnswerDialog(button);

        game.WaitForScene(expectedScene);
    }

    /// <summary>
    /// The shop can sell the same item in packs of different sizes, each with its own cell. A used item is consumed
    /// when the stage starts. Until then, the other cells still count it.
    /// </summary>
    [Fact]
    public void Buying_an_item_updates_all_its_cells_but_using_it_updates_only_the_tapped_cell()
    {
        using var game = new StageGame();
        int itemsBefore = game.ServerState.Items[Item];
        var offers = WebMasterData.Instance.Master.masterItemShop;
        int itemsAfterPurchase = itemsBefore + offers.Find(static row => row.item_id == Item)!.item_count;
        offers.Add(new() { id = "second offer", item_id = Item, data_type = DataType.InUse });
        game.OpenEntrance();

        BuyItem(game);
        UseBoughtItem(game);

        var cells = game.Host.Get("ItemGrid").Children;
        SceneObject tappedCell = cells[0], otherCell = cells[^1];
        Assert.Equal($"×{itemsAfterPurchase - 1}", GetCount(tappedCell));
        Assert.Equal($"×{itemsAfterPurchase}", GetCount(otherCell));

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
        WaitUntilResultIsSaved(game);
        Assert.Equal(Score, game.GetSavedScore());
    }

    [Fact]
    public void Closing_a_card_of_the_team_does_not_show_the_footer()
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

        // The player can select a card for the slot.
        game.Host.RunUntil(static () => SceneObject.Find<CharacterList>().IsOpen());
    }

    [Fact]
    public void Tapping_an_item_blocks_the_other_buttons_before_its_menu_opens()
    {
        using var game = new StageGame();
        game.OpenEntrance();
        Assert.True(StartupGame.CanTap("editor/stage/b_slot_0"));

        game.Tap("ItemGrid/ItemBase");

        Assert.False(StartupGame.CanTap("editor/stage/b_slot_0"));
    }

    [Fact]
    public void Rewards_are_not_lost_if_the_game_is_closed_before_it_shows_the_result()
    {
        using var game = new StageGame();
        game.OpenEntrance();
        game.StartAndEndPuzzle(100_000, boxes: [0, 1, 2]);
        WaitUntilResultIsSaved(game);
        var savedState = game.ServerState;

        game.Restart();

        GameData.AssertMatchesServer(savedState);
    }

    [Fact]
    public void A_puzzle_counts_exactly_once_if_the_game_is_closed_during_the_song_after_it()
    {
        using var game = new StageGame();
        game.OpenEntrance();
        game.PlayUntilSong();
        int puzzleScore = SceneObject.Find<PazzleScore>().Score;

        game.Restart();

        var savedState = game.ServerState;
        Assert.Equal(puzzleScore, game.GetSavedScore());
        GameData.AssertMatchesServer(savedState);

        // If the game is killed before it deletes the result, the next login sends it again.
        UnsentResult.Save(game.GetSentResult());
        game.Restart();
        Assert.Equal(savedState.Resource.exp, game.ServerState.Resource.exp);
        Assert.False(CommonDialog.Instance.IsOpen(), "The player should not see an error.");
    }

    /// <param name="failedPath">The first request after the stage. Gather events request the previous points first.</param>
    [Theory]
    [InlineData(false, StageGame.ResultPath)]
    [InlineData(true, "event/gather_ranking_event/status")]
    public void A_result_that_could_not_be_sent_counts_with_its_rhythm_bonus_at_the_next_login(bool isGatherEvent, string failedPath)
    {
        const int Score = 100_000, RhythmBonus = 5000;
        using var game = new StageGame();
        game.StartStage();
        StageSteps.Result.SetGatherEvent(isGatherEvent, event_id: "evt_0006", gather_id: "", new());
        game.Proxy.Fault = new(failedPath);
        StageSteps.EndPuzzle(Score, bonus: RhythmBonus);
        game.Host.RunUntil(static () => CommonDialog.Instance.IsOpen());
        game.Proxy.Fault = null;

        game.Restart();

        Assert.Equal(Score + RhythmBonus, game.GetSavedScore());
    }

    /// <summary>Opens the menu of the first item and buys a pack of it.</summary>
    static void BuyItem(StageGame game)
    {
        game.Tap("ItemGrid/ItemBase");
        game.Tap("ItemMenu/parts/buy");
        game.Tap("ItemConfirm/parts/yes");
    }

    static void UseBoughtItem(StageGame game)
    {
        game.Tap("ItemBought/parts/ok");
        game.Tap("ItemMenu/parts/use");
        game.Host.RunUntil(() => !game.Host.Get("MaskBg").IsShown);
    }

    /// <summary>Waits until the server has received the result and ended the stage.</summary>
    static void WaitUntilResultIsSaved(StageGame game) => game.Host.RunUntil(() => game.ServerState.Play == null);
}
