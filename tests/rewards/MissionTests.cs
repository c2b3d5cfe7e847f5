using net;
using Velmira.Server;

namespace Velmira.Tests.Rewards;

public sealed class MissionTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("velmira-missions-").FullName;

    public void Dispose() => Directory.Delete(folder, true);

    [Fact]
    public void The_card_of_a_mission_comes_as_far_trained_as_the_table_says()
    {
        var settings = new ServerSettings { DataFolder = folder, ContentFolder = BuiltContent.Folder, Clock = new TestClock() };
        using var store = new PlayerStore(Path.Combine(folder, "players.db"));
        int today = JapanTime.Day(settings.Clock.GetUtcNow().ToUnixTimeSeconds());
        var world = new Server.World(new Calendar(Path.Combine(BuiltContent.Folder, "Tables"), today), new ContentFiles(BuiltContent.Folder), store, settings);
        var mission = world.Master.List.masterMission.Find(static row => row.condition_type == (int)MissionCondition.UserRank)!;
        (mission.condition_value, mission.item_type, mission.item_id, mission.item_count, mission.item_condition_id) = (1, ItemKind.Card, "crd_31_0001", 1, "pcd_0001");

        var player = world.Add("", "あかり");
        var present = Missions.Receive(player, new RequestMissionReceive { missionIds = [mission.id] }).presents.Single();
        var card = Presents.Receive(player, new RequestPresentReceive { presentIds = [present.presentId] }).cards.Single(card => card.cardId == mission.item_id);
        Assert.Equal((40, 20), (card.level, card.luckPoint));
    }
}
