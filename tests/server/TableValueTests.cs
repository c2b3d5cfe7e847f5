using net;
using Velmira.Server;

namespace Velmira.Tests;

/// <summary>Tests values that the server supports but the game's own tables don't use.</summary>
public class TableValueTests
{
    [Fact]
    public void Video_ads_support_fractional_recovery_rates()
    {
        using var fixture = new PlayerFixture("masterGameConfig", "ad_recover_rate\t50", "ad_recover_rate\t12.5");
        Player player = fixture.Player;
        int stamina = player.Resource.stamina;
        string code = VideoAds.Show(player, new()).adsCode;
        Assert.Equal(stamina + stamina / 8, VideoAds.RecoverStamina(player, new() { adsCode = code }).resource.stamina);
    }

    /// <summary>The team consists of one card, which increases the points by 50%.</summary>
    [Theory]
    [InlineData("evt_0006", 0, 15 + 7)]
    [InlineData("evt_0006", 50, 15 + 7)]
    [InlineData("evt_0006", 300, 45 + 7)]
    [InlineData("evt_0002", 0, 150 + 7)]
    public void Stage_and_cards_multiply_gathered_points_but_not_bonuses(string id, int stageRate, int points)
    {
        using var fixture = new PlayerFixture();
        Player player = fixture.Player;
        ResponseMasterGetList tables = player.Master.List;
        MasterStage stage = tables.masterStage.Find(row => row.event_id == id)!;
        stage.gather_point_effect_ratio = stageRate;
        tables.masterEvent.Find(row => row.id == id)!.open_at = "";
        tables.masterEventScoreAttack[0].event_type = ScoreAttackType.WithItems;
        tables.masterEventGatherRanking[0].panel_point = 1;
        tables.masterCardSpattack.Insert(0, new() { card_id = "crd_11_0009", stage_id = stage.id, event_effect_ratio = 150 });

        var play = new Server.Play { Season = player.Master.Season, Team = [player.AddCard("crd_11_0009")] };
        var result = new RequestStoryPuzzleResult { likePoint = 100, gatherRankingEventPanelCount = 10, gatherRankingEventBonusPoint = 7 };
        Events.AddStageResult(player, stage, play, result);
        Assert.Equal(points, Events.GetScores(player).Find(score => score.eventId == id)!.score);
    }

    [Fact]
    public void Login_bonuses_with_relative_dates_return_every_season()
    {
        using var fixture = new PlayerFixture("masterLoginBonus", "2018-01-01 00:00:00\t2037-12-31 23:59:59", "today\ttoday+20");
        Player player = fixture.Player;
        string bonus = player.Master.List.masterLoginBonus.Find(row => row is { is_loop: 0 } && row.close_at.StartsWith("2027-01-25"))!.id;
        for (int day = 0; day < 10; day++)
            LogIn();
        Assert.True(LoginBonuses.IsCompleted(player, bonus));
        player.State.Season = new();
        player.State.NewLoginBonuses.Clear();
        LogIn();
        Assert.Contains(player.State.NewLoginBonuses, received => received.loginBonusId == bonus);

        void LogIn()
        {
            player.State.LoginDay = 0;
            LoginBonuses.RecordLogin(player);
        }
    }

    /// <summary>Once the bonus is completed, the game stops advertising it.</summary>
    [Fact]
    public void Birthday_bonus_is_completed_by_logging_in()
    {
        using var fixture = new PlayerFixture("masterLoginBonus", "2027-01-07", "2027-01-05");
        Assert.False(LoginBonuses.IsCompleted(fixture.Player, "lgb_9_0001"));
        LoginBonuses.RecordLogin(fixture.Player);
        Assert.True(LoginBonuses.IsCompleted(fixture.Player, "lgb_9_0001"));
    }

    [Fact]
    public void Boards_keep_their_ornaments_when_parts_change()
    {
        using var fixture = new PlayerFixture();
        Player player = fixture.Player;
        ResponseMasterGetList tables = player.Master.List;
        MasterEvent ornamentEvent = tables.masterEvent.Find(row => row.active_flag == EventKind.Ornaments)!;
        string boardId = tables.masterEventCollectionReward.Find(row => row.event_id == ornamentEvent.id)!.id;
        var parts = tables.masterEventCollectionRewardParts.FindAll(row => row.event_collection_reward_id == boardId);
        string oldPart = parts[1].id;
        AddOrnaments(countPerPart: 1);
        parts[1].id = "ecp_new";
        AddOrnaments(countPerPart: 20);
        UserCollectionEventInfo board = Events.GetOrAddRecord(player, ornamentEvent).Board!;
        Assert.Equal(OrnamentState.JustCompleted, board.state);
        Assert.Equal(1, GetCount(oldPart));
        Assert.Equal(20, GetCount("ecp_new"));

        void AddOrnaments(int countPerPart) => OrnamentBoards.AddOrnaments(player, Events.GetOrAddRecord(player, ornamentEvent).Board!,
            [.. parts.Select(part => new CollectionEventItemInfo { itemId = part.item_id, count = countPerPart })]);

        int? GetCount(string part) => board.userCollectionParts.Find(row => row.eventCollectionRewardPartsId == part)?.count;
    }

    [Theory]
    [InlineData("2027-01-", false)]
    [InlineData("2026-12-", true)]
    public void Events_with_fixed_dates_do_not_end_with_the_season(string month, bool hasEnded)
    {
        using var fixture = new PlayerFixture("masterEvent", "today+", month);
        Player player = fixture.Player;
        const int Score = 7_000_000;
        MasterEvent gatheringEvent = player.Master.List.masterEvent.Find(row => row.active_flag == EventKind.Gathering)!;
        gatheringEvent.open_at = "2026-12-01 00:00:00";
        string stage = player.Master.List.masterStage.Find(row => row.event_id == gatheringEvent.id)!.id;
        player.State.Season = new() { Number = -1, Events = { [gatheringEvent.id] = new() { Score = Score } } };
        player.State.Stories.Add(Stages.CreateStory(stage));
        player.State.Items[gatheringEvent.banner_item_id] = 7;
        Seasons.EnterCurrentSeason(player);
        EventRankings.GiveRewards(player);
        Assert.Equal(Score, Events.GetScores(player).Find(score => score.eventId == gatheringEvent.id)!.score);
        Assert.Contains(player.State.Stories, story => story.storyId == stage);
        Assert.Equal(hasEnded, player.State.Presents.Exists(present => present.message.StartsWith("1位")));
        Assert.Equal(!hasEnded, player.State.Items.ContainsKey(gatheringEvent.banner_item_id));
    }

    [Theory]
    [InlineData("2027-01-01 00:00:00", "2027-02-20 00:00:00", 1)]
    [InlineData("2027-01-01 00:00:00", "today+20", 0)]
    public void Sets_return_every_season_unless_all_dates_are_fixed(string open, string close, int bought)
    {
        using var fixture = new PlayerFixture("masterPurchaseSetItem", "today\ttoday+20 23:59:59", $"{open}\t{close}");
        Player player = fixture.Player;
        string setId = player.Master.List.masterPurchaseSetItem.Find(row => row.open_at == open)!.id;
        player.State.Season = new() { Number = -1, Purchases = { [setId] = 1 } };
        Seasons.EnterCurrentSeason(player);
        Assert.Equal(bought, Purchases.GetSetItems(player).Find(item => item.purchaseSetItemId == setId)!.payCount);
    }
}
