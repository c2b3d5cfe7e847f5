using net;
using vosk;

namespace Velmira.Server;

/// <summary>Missions follow from what the player has done; only the rewards taken are kept.</summary>
static class Missions
{
    /// <summary>The kind of mission (`mission_type`) that begins anew at midnight.</summary>
    public const int Daily = 1;

    const int Cleared = 1, Received = 2;

    public static ResponseMissionReceive Receive(Player player, RequestMissionReceive request)
    {
        // A daily mission may have begun anew since the game saw it cleared; it is passed over, as one received before.
        foreach (string id in (request.missionIds ?? []).Distinct())
        {
            MasterMission mission = player.Master.Mission(id) ?? throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);
            if (GetProgress(player, mission).state != Cleared)
                continue;
            player.State.MissionsReceived.Add(id);
            player.AddPresent(new(mission.item_type, mission.item_id, mission.item_count, mission.item_condition_id), mission.name, mission.message);
        }
        return new ResponseMissionReceive
        {
            presentCount = player.State.Presents.Count, presents = player.NewPresents, missions = GetChanged(player),
        };
    }

    /// <summary>Every mission with its progress, as the game now hears of it.</summary>
    public static List<MissionInfo> All(Player player) =>
        player.State.MissionsTold = [.. player.Master.Missions.Select(mission => GetProgress(player, mission))];

    /// <summary>The missions that moved since the game last heard of them.</summary>
    public static List<MissionInfo> GetChanged(Player player)
    {
        Dictionary<string, MissionInfo> previous = player.State.MissionsTold.ToDictionary(mission => mission.missionId);
        return [.. All(player).Where(mission => !previous.TryGetValue(mission.missionId, out MissionInfo? old)
            || old.state != mission.state || old.value != mission.value)];
    }

    static MissionInfo GetProgress(Player player, MasterMission mission)
    {
        long value = Math.Min(GetValue(player, mission), mission.condition_value);
        int state = player.State.MissionsReceived.Contains(mission.id) ? Received : value >= mission.condition_value ? Cleared : 0;
        return new MissionInfo { missionId = mission.id, state = state, value = (int)value };
    }

    static long GetValue(Player player, MasterMission mission)
    {
        var condition = (MissionCondition)mission.condition_type;
        return condition switch
        {
            MissionCondition.MainStageCleared => Stages.GetClearedMainStages(player).DefaultIfEmpty().Max(),
            MissionCondition.StagesWithRankA => CountStagesWithRank(player, Stages.RankA),
            MissionCondition.StagesWithRankS => CountStagesWithRank(player, Stages.RankS),
            MissionCondition.UserRank => player.Resource.rank,
            MissionCondition.ChaptersRead => player.State.ChaptersRead.Count,
            MissionCondition.AllReceived => AreOthersReceived(player, mission) ? mission.condition_value : 0,
            _ => (mission.mission_type == Daily ? player.State.DoneToday : player.State.Done).GetValueOrDefault(condition),
        };
    }

    /// <summary>Records of event stages are laid aside with their season; what was reached there still counts.</summary>
    static int CountStagesWithRank(Player player, int rank) =>
        player.State.PastSeasons.SelectMany(season => season.Stories).Concat(player.State.Stories)
            .Where(story => story.clearRank >= rank).Select(story => story.storyId)
            .Union(player.State.FormerRanks.Where(former => former.Value >= rank).Select(former => former.Key)).Count();

    static bool AreOthersReceived(Player player, MasterMission finalMission) =>
        player.Master.Missions.All(mission => mission.mission_type != finalMission.mission_type
            || mission.condition_type == finalMission.condition_type || player.State.MissionsReceived.Contains(mission.id));
}
