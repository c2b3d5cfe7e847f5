using net;
using vosk;

namespace Velmira.Server;

/// <summary>
/// Missions. Their progress is computed from the player's data. Only received rewards and the progress last sent to the
/// game are stored.
/// </summary>
static class Missions
{
    public static ResponseMissionReceive Receive(Player player, RequestMissionReceive request)
    {
        // Skip missions that aren't cleared instead of failing. The reward may have been received already, or a daily
        // mission may have restarted since the game loaded it.
        foreach (string id in (request.missionIds ?? []).Distinct())
        {
            MasterMission mission = player.Master.FindMission(id) ?? throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);
            if (GetProgress(player, mission).state != MissionState.Cleared)
                continue;

            player.State.ClaimedMissions.Add(id);
            // With the same title for all missions, the player has fewer presents to receive.
            player.MergePresent(new(mission.item_type, mission.item_id, mission.item_count, mission.item_condition_id), "ミッション", mission.message);
        }

        return new ResponseMissionReceive
        {
            presentCount = player.State.Presents.Count, presents = player.NewPresents, missions = GetChanged(player),
        };
    }

    /// <summary>Returns all missions with their progress, and stores it as last sent to the game.</summary>
    public static List<MissionInfo> GetAll(Player player) =>
        player.State.LastSentMissions = [.. player.Master.Missions.Select(mission => GetProgress(player, mission))];

    /// <summary>Returns the missions whose progress has changed since they were last sent to the game.</summary>
    public static List<MissionInfo> GetChanged(Player player)
    {
        Dictionary<string, MissionInfo> previous = player.State.LastSentMissions.ToDictionary(mission => mission.missionId);
        return [.. GetAll(player).Where(HasChanged)];

        bool HasChanged(MissionInfo mission)
        {
            MissionInfo? old = previous.GetValueOrDefault(mission.missionId);
            return old == null || old.state != mission.state || old.value != mission.value;
        }
    }

    static MissionInfo GetProgress(Player player, MasterMission mission)
    {
        int goal = mission.condition_value;
        long value = WasCleared(player, mission) ? goal : Math.Min(GetValue(player, mission), goal);
        int state = value >= goal ? MissionState.Cleared : MissionState.InProgress;
        if (player.State.ClaimedMissions.Contains(mission.id))
            state = MissionState.Received;
        return new MissionInfo { missionId = mission.id, state = state, value = (int)value };
    }

    /// <summary>
    /// Returns whether the mission was cleared when it was last sent to the game. Its reward then stays claimable, even
    /// if an update raises the goal or adds missions. Daily missions restart instead.
    /// </summary>
    static bool WasCleared(Player player, MasterMission mission) => mission.mission_type != MissionType.Daily
        && player.State.LastSentMissions.Exists(last => last.missionId == mission.id && last.state == MissionState.Cleared);

    static long GetValue(Player player, MasterMission mission)
    {
        var condition = (MissionCondition)mission.condition_type;
        return condition switch
        {
            MissionCondition.MainStageCleared => Stages.GetClearedMainStages(player).DefaultIfEmpty().Max(),
            MissionCondition.StagesWithRankA => CountStagesWithRank(player, ClearRank.A),
            MissionCondition.StagesWithRankS => CountStagesWithRank(player, ClearRank.S),
            MissionCondition.UserRank => player.Resource.rank,
            MissionCondition.ChaptersRead => player.State.ChaptersRead.Count,
            MissionCondition.AllReceived => AreOtherRewardsReceived(player, mission) ? mission.condition_value : 0,
            _ when mission.mission_type == MissionType.Daily => player.State.DailyMissionCounters.GetValueOrDefault(condition),
            _ => player.State.MissionCounters.GetValueOrDefault(condition),
        };
    }

    /// <summary>
    /// Returns the number of stages with at least the given clear rank, including event stages from past seasons.
    /// </summary>
    static int CountStagesWithRank(Player player, int rank)
    {
        IEnumerable<StoryInfo> stories = Stages.GetStoriesOfAllSeasons(player);
        IEnumerable<string> stages = stories.Where(story => story.clearRank >= rank).Select(story => story.storyId);
        IEnumerable<string> formerStages = player.State.FormerClearRanks.Where(former => former.Value >= rank).Select(former => former.Key);
        return stages.Union(formerStages).Count();
    }

    /// <summary>Returns whether the player has claimed all other missions of this type.</summary>
    static bool AreOtherRewardsReceived(Player player, MasterMission finalMission)
    {
        IEnumerable<MasterMission> others = player.Master.Missions.Where(mission =>
            mission.mission_type == finalMission.mission_type && mission.condition_type != finalMission.condition_type);
        return others.All(mission => player.State.ClaimedMissions.Contains(mission.id));
    }
}
