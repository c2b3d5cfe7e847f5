using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Stage;

/// <summary>From the sheet of a stage to the screen after its result, as a player goes.</summary>
public class StageWayTests
{
    [Theory]
    [InlineData("")]
    [InlineData("shop/buy_item")]
    [InlineData("story/puzzle_start")]
    [InlineData("story/puzzle_result")]
    public void A_stage_costs_and_pays_once_whatever_gets_lost_on_the_line(string lost)
    {
        using var game = new StageGame();
        var before = game.Stored;
        var stage = StageGame.StageRow("stg_01_0001");
        var offer = WebMasterData.Instance.Master.masterItemShop.Find(static row => row.item_id == "pit_0001")!;
        int left = before.Items["pit_0001"] + offer.item_count - 1;
        WebMasterData.Instance.Master.masterItemShop.Add(new() { id = "more", item_id = "pit_0001", data_type = 1 });
        game.Enter();
        if (lost != "")
            game.Wire.Fault = new(lost, Arrives: true);

        game.Tap("ItemGrid/ItemBase");
        game.Tap("ItemMenu/parts/buy");
        game.Tap("ItemConfirm/parts/yes");
        Retry("shop/buy_item");
        game.Tap("ItemBought/parts/ok");
        game.Tap("ItemMenu/parts/use");
        game.Host.Until(() => !game.Host.Get("MaskBg").Shown);
        Assert.Equal($"×{left}", game.Host.Text("ItemGrid/ItemBase"));
        Assert.Equal($"×{left + 1}", game.Host.Get("ItemGrid").Children[^1].Get<PazzleEntranceSkillItemCell>().Count.Text);

        game.Tap("StartButton");
        Retry("story/puzzle_start");
        game.AwaitPuzzle();
        Assert.Equal(["pit_0001"], PazzleManager.SkillItem);
        var start = PazzleEntrance.ServerParam!;
        int box = start.friendRewards.FindIndex(static reward => reward.itemType != ItemKind.SkillItem);
        StageSteps.End(stage.rank_b_like_point, [box, start.friendRewards.Count]);
        Retry("story/puzzle_result");
        var seen = game.Leave("OpenPanel");

        Assert.Equal(["ランクアップ！", $"はじめてクリア！ ダイヤ　×{stage.first_gift_count}", "ランクのごほうび", "ランクのごほうび", "ギャラリーのピース ギャラリーのピースを手に入れた！"], seen.Take(5).Select(Short));
        var stored = game.Stored;
        Assert.Equal((left, before.Resource.rank + 1), (stored.Items["pit_0001"], stored.Resource.rank));
        Assert.Equal(before.Resource.freeJewel + stage.first_gift_count, stored.Resource.freeJewel);
        Assert.Null(stored.Play);
        int coins = new[] { start.friendRewards[box], start.doramaReward }.Where(static reward => reward.itemId == Currencies.Coin).Sum(static reward => reward.count);
        Assert.Equal(before.Resource.ageageCoin - offer.cost_item_count + 300 + coins + stage.rank_c_first_gift_count, stored.Resource.ageageCoin);
        Assert.Equal((stored.Resource.ageageCoin, stored.Resource.exp), (StartWorld.User.Resource.ageageCoin, StartWorld.User.Resource.exp));
        Assert.Equal(left, StartWorld.User.ItemInfo.Single(static item => item.itemId == "pit_0001").count);
        Assert.Equal(stored.Cards.Count, CharacterData.Instance.GetCharaCount());

        void Retry(string path)
        {
            if (lost != path)
                return;
            game.Host.Until(() => CommonDialog.Instance.IsOpen());
            game.Wire.Fault = null;
            game.Answer("Retry");
        }

        static string Short(string title) => title.StartsWith("ランク") ? title.Split(' ')[0] : title;
    }

    [Fact]
    public void A_stage_that_was_ended_by_force_is_over_and_the_next_one_pays()
    {
        using var game = new StageGame();
        int stamina = game.Stored.Resource.stamina;
        game.Enter();
        game.Tap("StartButton");
        game.AwaitPuzzle();
        int price = stamina - game.Stored.Resource.stamina;
        game.Kill();
        game.Enter();
        game.Tap("StartButton");
        game.AwaitPuzzle();
        Assert.Equal(stamina - 2 * price, game.Stored.Resource.stamina);
        StageSteps.End(100_000);
        game.Host.Until(() => game.Stored.Play == null);
        Assert.Equal(100_000, game.Stored.Stories.Single(static story => story.storyId == "stg_01_0001").highLikePoint);
    }

    [Fact]
    public void Who_gives_up_reports_a_play_without_any_gain()
    {
        using var game = new StageGame();
        game.Enter();
        game.Tap("StartButton");
        game.AwaitPuzzle();
        SceneObject.Find<PazzlePause>().RequestPazzleRetire();
        game.Host.Until(() => game.Stored.Play == null);
        string report = game.Wire.Sent.Last().Body;
        Assert.Contains("\"endState\":0,\"isPerfect\":0,\"isDorama\":0,\"rewards\":[],\"collectionEventItems\":[]", report);
        Assert.DoesNotContain("null", report);
    }

    [Fact]
    public void A_look_at_a_card_of_the_team_opens_no_way_past_the_entrance()
    {
        using var game = new StageGame();
        game.Enter();
        game.Tap("editor/stage/b_slot_0");
        game.Tap("CharacterWindow/PanelTexChara/SpriteChara");
        game.Tap("StatusRoot/RootStatus/ButtonBack");
        game.Host.Frames(60);
        Assert.False(StartWorld.CanTap("Footer/Frame/Buttons/Home"));
    }

    [Fact]
    public void A_beginner_keeps_the_first_idols_and_may_fill_empty_places()
    {
        using var game = new StageGame();
        game.Enter("stg_50_0002");
        Assert.False(game.Host.Get("b_slot_0").Get<Button>().Enabled);
        game.Tap("editor/ButtonRight");
        game.Tap("b_slot_0");
        game.Host.Until(static () => SceneObject.Find<CharacterList>().IsOpen());
    }

    [Fact]
    public void An_item_that_was_tapped_lets_nothing_else_open()
    {
        using var game = new StageGame();
        game.Enter();
        Assert.True(StartWorld.CanTap("editor/stage/b_slot_0"));
        game.Tap("ItemGrid/ItemBase");
        Assert.False(StartWorld.CanTap("editor/stage/b_slot_0"));
    }

    [Fact]
    public void What_was_booked_is_there_although_the_player_never_saw_it()
    {
        using var game = new StageGame();
        game.Enter();
        game.Play(100_000, [0, 1, 2]);
        game.Host.Until(() => game.Stored.Play == null);
        var booked = game.Stored;
        game.Kill();
        Assert.Equal(
            (booked.Resource.ageageCoin, booked.Resource.exp, booked.Cards.Count),
            (StartWorld.User.Resource.ageageCoin, StartWorld.User.Resource.exp, CharacterData.Instance.GetCharaCount()));
        Assert.Equal(booked.Items.Values.Sum(), StartWorld.User.ItemInfo.Sum(static item => item.count));
    }
}
