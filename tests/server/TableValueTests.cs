using net;
using Velmira.Server;

namespace Velmira.Tests;

/// <summary>Tests values that the server supports, but the game's own tables don't use.</summary>
public class TableValueTests
{
    [Fact]
    public void Video_ads_support_fractional_recovery_rates()
    {
        using var world = new PlayerFixture("masterGameConfig", "ad_recover_rate\t50", "ad_recover_rate\t12.5");
        var player = world.Player;
        int before = player.Resource.stamina;
        string code = Films.Show(player, new()).adsCode;
        Assert.Equal(before + before / 8, Films.RecoverStamina(player, new() { adsCode = code }).resource.stamina);
    }

    /// <summary>The team's card increases the points by 50%.</summary>
    [Theory]
    [InlineData("evt_0006", 0, 15 + 7)]
    [InlineData("evt_0006", 50, 15 + 7)]
    [InlineData("evt_0006", 300, 45 + 7)]
    [InlineData("evt_0002", 0, 150 + 7)]
    public void Stage_and_cards_multiply_gathered_points_but_not_bonuses(string id, int stageRate, int points)
    {
        using var world = new PlayerFixture();
        var player = world.Player;
        var tables = player.Master.List;
        var stage = tables.masterStage.Find(row => row.event_id == id)!;
        stage.gather_point_effect_ratio = stageRate;
        tables.masterEvent.Find(row => row.id == id)!.open_at = "";
        tables.masterEventScoreAttack[0].event_type = 2;
        tables.masterEventGatherRanking[0].panel_point = 1;
        tables.masterCardSpattack.Insert(0, new() { card_id = "crd_11_0009", stage_id = stage.id, event_effect_ratio = 150 });

        Events.Book(player, stage, new Server.Play { Season = player.Master.Season, Team = [player.AddCard("crd_11_0009")] }, new()
        {
            likePoint = 100, gatherRankingEventPanelCount = 10, gatherRankingEventBonusPoint = 7,
        });
        Assert.Equal(points, Events.Scores(player).Find(score => score.eventId == id)!.score);
    }

    [Fact]
    public void Login_bonuses_with_relative_dates_return_every_season()
    {
        using var world = new PlayerFixture("masterLoginBonus", "2018-01-01 00:00:00\t2037-12-31 23:59:59", "today\ttoday+20");
        var player = world.Player;
        string bonus = player.Master.List.masterLoginBonus.Find(row => row is { is_loop: 0 } && row.close_at.StartsWith("2027-01-25"))!.id;
        for (int day = 0; day < 10; day++)
            LogIn();
        Assert.True(LoginBonuses.IsCompleted(player, bonus));
        player.State.Season = new();
        player.State.NewLoginBonuses.Clear();
        LogIn();
        Assert.Contains(player.State.NewLoginBonuses, given => given.loginBonusId == bonus);

        void LogIn()
        {
            player.State.LoginDay = 0;
            LoginBonuses.RecordLogin(player);
        }
    }

    [Fact]
    public void Boards_keep_their_ornaments_when_parts_change()
    {
        using var world = new PlayerFixture();
        var player = world.Player;
        var played = player.Master.List.masterEvent.Find(row => row.active_flag == EventKind.Ornaments)!;
        string whole = player.Master.List.masterEventCollectionReward.Find(row => row.event_id == played.id)!.id;
        var parts = player.Master.List.masterEventCollectionRewardParts.FindAll(row => row.event_collection_reward_id == whole);
        string taken = parts[1].id;
        Find(1);
        parts[1].id = "ecp_new";
        Find(20);
        var board = Events.GetRecord(player, played).Board!;
        Assert.Equal(1, board.state);
        Assert.Equal([1, 20], new[] { taken, "ecp_new" }.Select(id => board.userCollectionParts.Find(part => part.eventCollectionRewardPartsId == id)?.count));

        void Find(int each) => OrnamentBoards.Add(player, Events.GetRecord(player, played).Board!,
            [.. parts.Select(part => new CollectionEventItemInfo { itemId = part.item_id, count = each })]);
    }

    /// <param name="hasEnded">Whether the event has already ended.</param>
    [Theory]
    [InlineData("2027-01-", false)]
    [InlineData("2026-12-", true)]
    public void Events_with_fixed_dates_do_not_end_with_the_season(string month, bool hasEnded)
    {
        using var world = new PlayerFixture("masterEvent", "today+", month);
        var player = world.Player;
        var played = player.Master.List.masterEvent.Find(row => row.active_flag == EventKind.Gathering)!;
        played.open_at = "2026-12-01 00:00:00";
        string stage = player.Master.List.masterStage.Find(row => row.event_id == played.id)!.id;
        player.State.Season = new() { Number = -1, Events = { [played.id] = new() { Score = 7_000_000 } } };
        player.State.Stories.Add(Stages.CreateRecord(stage));
        player.State.Items[played.banner_item_id] = 7;
        Seasons.Enter(player);
        EventRankings.PayRewards(player);
        Assert.Equal(7_000_000, Events.Scores(player).Find(score => score.eventId == played.id)!.score);
        Assert.Contains(player.State.Stories, story => story.storyId == stage);
        Assert.Equal(hasEnded, player.State.Presents.Exists(present => present.message.StartsWith("1位")));
        Assert.Equal(!hasEnded, player.State.Items.ContainsKey(played.banner_item_id));
    }

    [Theory]
    [InlineData("2027-01-01 00:00:00", "2027-02-20 00:00:00", 1)]
    [InlineData("2027-01-01 00:00:00", "today+20", 0)]
    public void Sets_return_every_season_unless_all_dates_are_fixed(string open, string close, int bought)
    {
        using var world = new PlayerFixture("masterPurchaseSetItem", "today\ttoday+20 23:59:59", $"{open}\t{close}");
        var player = world.Player;
        string set = player.Master.List.masterPurchaseSetItem.Find(row => row.open_at == open)!.id;
        player.State.Season = new() { Number = -1, Purchases = { [set] = 1 } };
        Seasons.Enter(player);
        Assert.Equal(bought, Purchases.GetSetItems(player).Find(item => item.purchaseSetItemId == set)!.payCount);
    }
}
