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
        game.Enter();
        if (lost != "")
            game.Wire.Trouble = new(lost, Arrives: true);

        game.Tap("ItemGrid/ItemBase");
        game.Tap("ItemMenu/parts/buy");
        game.Tap("ItemConfirm/parts/yes");
        Retry("shop/buy_item");
        game.Tap("ItemBought/parts/ok");
        game.Tap("ItemMenu/parts/use");
        game.Host.Until(() => !game.Host.Get("MaskBg").Shown);
        Assert.Equal("×3", game.Host.Text("ItemGrid/ItemBase"));

        game.Tap("StartButton");
        Retry("story/puzzle_start");
        game.AwaitPuzzle();
        Assert.Equal(["pit_0001"], PazzleManager.SkillItem);
        StageSteps.End(35_000, [2, 3]);
        Retry("story/puzzle_result");
        var seen = game.Leave("OpenPanel");

        Assert.Equal(["ランクアップ！", "はじめてクリア！ ジュエル　×2", "ランクのごほうび", "ランクのごほうび", "ギャラリーのピース"], seen.Take(5).Select(Short));
        var (start, stored) = (PazzleEntrance.ServerParam!, game.Stored);
        Assert.Equal((3, before.Resource.rank + 1), (stored.Items["pit_0001"], stored.Resource.rank));
        Assert.Equal(before.Resource.freeJewel + 2, stored.Resource.freeJewel);
        Assert.Null(stored.Play);
        int coins = new[] { start.friendRewards[2], start.doramaReward }.Where(static reward => reward.itemId == Currencies.Coin).Sum(static reward => reward.count);
        Assert.Equal(before.Resource.ageageCoin - 500 + 300 + coins + 500, stored.Resource.ageageCoin);
        Assert.Equal((stored.Resource.ageageCoin, stored.Resource.exp), (StartWorld.User.Resource.ageageCoin, StartWorld.User.Resource.exp));
        Assert.Equal(stored.Cards.Count, CharacterData.Instance.GetCharaCount());

        void Retry(string path)
        {
            if (lost != path)
                return;
            game.Host.Until(() => CommonDialog.Instance.IsOpen());
            game.Wire.Trouble = null;
            game.Answer("Retry");
        }

        static string Short(string title) => title.StartsWith("ランク") ? title.Split(' ')[0] : title;
    }
}
