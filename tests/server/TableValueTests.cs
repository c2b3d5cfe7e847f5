using Velmira.Server;

namespace Velmira.Tests;

/// <summary>Values that the tables may hold and ours do not.</summary>
public class TableValueTests
{
    [Fact]
    public void A_film_pays_what_the_game_tells_also_for_a_fraction_of_a_percent()
    {
        using var world = new TableWorld("masterGameConfig", "ad_recover_rate\t50", "ad_recover_rate\t12.5");
        var player = world.Player;
        int before = player.Resource.stamina;
        string code = Films.Show(player, new()).adsCode;
        Assert.Equal(before + before / 8, Films.RecoverStamina(player, new() { adsCode = code }).resource.stamina);
    }

    /// <summary>The first card brings half as many points again.</summary>
    [Theory]
    [InlineData("evt_0006", 0, 15 + 7)]
    [InlineData("evt_0006", 50, 15 + 7)]
    [InlineData("evt_0006", 300, 45 + 7)]
    [InlineData("evt_0002", 0, 150 + 7)]
    public void A_stage_and_the_cards_multiply_what_was_gathered_and_the_bonuses_come_on_top(string id, int stageRate, int points)
    {
        using var world = new TableWorld();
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
}
