using net;

namespace Velmira.Server;

/// <summary>Unlocks stages. The game shows only stages for which the player has a <see cref="StoryInfo"/>.</summary>
static class Stages
{
    /// <summary>Adds and returns a <see cref="StoryInfo"/> for each newly unlocked stage.</summary>
    public static List<StoryInfo> OpenNewStages(Player player)
    {
        // Saves from older versions may contain several stories for the same stage, so keep only the best one.
        Dictionary<string, StoryInfo> stories = GetUniqueStories(player.State.Stories);
        player.State.Stories = [.. stories.Values];

        List<StoryInfo> opened = [];
        bool isTutorialDone = player.Profile.stepId >= Tutorial.StepCount;
        // Each main stage opens when the previous one has been cleared.
        bool isNextMainOpen = isTutorialDone;

        foreach (MasterStage stage in player.Master.Stages.OrderBy(stage => stage.episode_id).ThenBy(stage => stage.section_id))
        {
            bool isOpen = stage.category switch
            {
                StageCategory.Tutorial => true,
                StageCategory.Main => isNextMainOpen,
                StageCategory.Event => isTutorialDone && IsAnnounced(player, stage.event_id),
                _ => isTutorialDone,
            };

            StoryInfo? story = stories.GetValueOrDefault(stage.id);
            if (isOpen && story == null)
                opened.Add(CreateStory(stage.id));
            if (stage.category == StageCategory.Main)
                isNextMainOpen = story is { state: StoryState.Cleared };
        }

        player.State.Stories.AddRange(opened);
        return opened;
    }

    /// <summary>Returns the story with the most likes for each stage id.</summary>
    static Dictionary<string, StoryInfo> GetUniqueStories(List<StoryInfo> stories) => stories.GroupBy(story => story.storyId)
        .ToDictionary(duplicates => duplicates.Key, duplicates => duplicates.MaxBy(story => story.highLikePoint)!);

    /// <summary>Returns the numbers of the cleared main stages. The numbering continues across episodes.</summary>
    public static IEnumerable<int> GetClearedMainStages(Player player) =>
        from story in player.State.Stories
        where story.state == StoryState.Cleared
        let stage = player.Master.FindStage(story.storyId)
        where stage is { category: StageCategory.Main }
        select stage.stage_index;

    /// <summary>Returns the current stories and those of event stages from the stored past seasons.</summary>
    public static IEnumerable<StoryInfo> GetStoriesOfAllSeasons(Player player) =>
        player.State.PastSeasons.SelectMany(season => season.Stories).Concat(player.State.Stories);

    /// <summary>Returns whether the player has ever cleared the stage. Event stages restart each season.</summary>
    public static bool IsCleared(Player player, string stageId) =>
        GetStoriesOfAllSeasons(player).Any(story => story.storyId == stageId && story.state == StoryState.Cleared)
        || player.State.FormerClearRanks.GetValueOrDefault(stageId) != ClearRank.None;

    /// <summary>
    /// Whether the stage can be played now. Some stages are open only on one weekday, during an event or for a limited
    /// time.
    /// </summary>
    public static bool IsOpen(Player player, MasterStage stage)
    {
        bool isUnlocked = player.State.Stories.Exists(story => story.storyId == stage.id && story.state != StoryState.Locked);
        if (!isUnlocked)
            return false;

        if (stage.category == StageCategory.Tutorial)
            return player.Profile.stepId < Tutorial.StepCount;

        if (stage.category == StageCategory.Event)
        {
            MasterEvent? gameEvent = player.Master.List.masterEvent.Find(row => row.id == stage.event_id);
            return gameEvent != null && JapanTime.IsBetween(player.World.Now, gameEvent.open_at, gameEvent.close_at);
        }

        bool hasWeekday = stage.condition_week != 0;
        if (hasWeekday)
            return stage.condition_week == JapanTime.GetWeekday(player.World.Now);

        return JapanTime.IsInPeriod(player.World.Now, stage.open_at, stage.close_at);
    }

    /// <summary>
    /// Advances the tutorial after a tutorial stage, even if the player failed it. The game also requests the next
    /// step, but only after showing the rewards. Without this method, a player who quits before then would have to
    /// repeat the stage.
    /// </summary>
    public static void AdvanceTutorial(Player player, MasterStage stage)
    {
        if (stage.category == StageCategory.Tutorial && stage.section_id == player.Profile.stepId + 1)
            player.Profile.stepId++;
    }

    static bool IsAnnounced(Player player, string eventId)
    {
        MasterEvent? gameEvent = player.Master.List.masterEvent.Find(row => row.id == eventId);
        return gameEvent != null && JapanTime.IsBetween(player.World.Now, gameEvent.announce_at, gameEvent.end_at);
    }

    public static StoryInfo CreateStory(string stageId) => new()
    {
        storyId = stageId, state = StoryState.New, highLikePointCard1Id = "", highLikePointCard2Id = "", highLikePointCard3Id = "",
    };
}
