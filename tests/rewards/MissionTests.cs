using net;
using Velmira.Server;

namespace Velmira.Tests.Rewards;

public class MissionTests
{
    [Fact]
    public void Mission_reward_card_has_the_level_and_luck_from_the_master_data()
    {
        using var fixture = new PlayerFixture();
        Player player = fixture.Player;
        MasterPresentCondition cardCondition = player.Master.List.masterPresentCondition[0];
        MasterMission mission = player.Master.List.masterMission.Find(static row => row.condition_type == (int)MissionCondition.UserRank)!;
        // New players have rank 1, so they have already cleared this mission.
        mission.condition_value = 1;
        mission.item_type = ItemKind.Card;
        mission.item_id = "crd_31_0001";
        mission.item_count = 1;
        mission.item_condition_id = cardCondition.id;

        PresentInfo present = Missions.Receive(player, new RequestMissionReceive { missionIds = [mission.id] }).presents.Single();
        ResponsePresentReceive response = Presents.Receive(player, new RequestPresentReceive { presentIds = [present.presentId] });

        var card = response.cards.Single(card => card.cardId == mission.item_id);
        Assert.Equal(cardCondition.card_level, card.level);
        Assert.Equal(cardCondition.card_luck_point, card.luckPoint);
    }

    [Fact]
    public void Missions_with_the_same_reward_give_a_single_present()
    {
        using var fixture = new PlayerFixture();
        Player player = fixture.Player;
        MasterMission[] missions = [.. player.Master.List.masterMission.Where(static row => row.item_id == ItemIds.Stones).Take(3)];
        foreach (MasterMission mission in missions)
        {
            // New players have rank 1, so they have already cleared these missions.
            mission.condition_type = (int)MissionCondition.UserRank;
            mission.condition_value = 1;
        }

        Missions.Receive(player, new RequestMissionReceive { missionIds = [.. missions.Select(static mission => mission.id)] });

        PresentInfo present = Assert.Single(player.State.Presents, static present => present.title == "ミッション");
        Assert.Equal(missions.Sum(static mission => mission.item_count), present.count);
    }

    [Fact]
    public void New_missions_do_not_take_back_the_reward_for_claiming_all_others()
    {
        using var fixture = new PlayerFixture();
        Player player = fixture.Player;
        MasterMission[] records = [.. player.Master.Missions.Where(static mission => mission.mission_type == MissionType.Record)];
        MasterMission finalMission = records.Single(static mission => mission.condition_type == (int)MissionCondition.AllReceived);
        player.State.ClaimedMissions.UnionWith(records.Where(mission => mission != finalMission).Select(static mission => mission.id));
        Assert.Equal(MissionState.Cleared, GetState());

        // For the server, a mission that hasn't been claimed is the same as one that an update has added.
        player.State.ClaimedMissions.Remove(records.First(mission => mission != finalMission).id);

        Assert.Equal(MissionState.Cleared, GetState());

        int GetState() => Missions.GetAll(player).Find(mission => mission.missionId == finalMission.id)!.state;
    }
}
