using net;
using Velmira.Server;

namespace Velmira.Tests.Rewards;

public class MissionTests
{
    [Fact]
    public void The_card_of_a_mission_comes_as_far_trained_as_the_table_says()
    {
        using var world = new TableWorld();
        var player = world.Player;
        var trained = player.Master.List.masterPresentCondition[0];
        var mission = player.Master.List.masterMission.Find(static row => row.condition_type == (int)MissionCondition.UserRank)!;
        (mission.condition_value, mission.item_type, mission.item_id, mission.item_count, mission.item_condition_id) = (1, ItemKind.Card, "crd_31_0001", 1, trained.id);

        var present = Missions.Receive(player, new RequestMissionReceive { missionIds = [mission.id] }).presents.Single();
        var card = Presents.Receive(player, new RequestPresentReceive { presentIds = [present.presentId] }).cards.Single(card => card.cardId == mission.item_id);
        Assert.Equal((trained.card_level, trained.card_luck_point), (card.level, card.luckPoint));
    }
}
