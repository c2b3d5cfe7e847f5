using net;

namespace Velmira;

/// <summary>
/// The episodes listed by the story screen, built from the master data and the player's progress. Event rankings are in
/// StoryScenarioData.Ranking.cs.
/// </summary>
public partial class StoryScenarioData : Component
{
    /// <summary>A stage with the player's progress.</summary>
    public class ChapterInfoT
    {
        public MasterStage Stage = new();
        public int State, GalleryState, ClearRank;

        /// <summary>Whether the player has all parts of the gallery picture that belongs to this stage.</summary>
        public bool IsPictureComplete => GalleryState is (int)PanelsState.Complete or (int)PanelsState.Got;
    }

    /// <summary>An episode with its unlocked stages.</summary>
    public class EpisodeInfoT
    {
        public int Category, EpisodeId;
        public string BannerImage = "", OpenText = "";

        /// <summary>Whether the player has cleared all stages.</summary>
        public bool Complete;

        /// <summary>Total number of stages, and how many of them are unlocked.</summary>
        public int ChapterMax, ChapterOpenCnt;

        /// <summary>The unlocked stages. The latest one comes first.</summary>
        public List<ChapterInfoT> Chapter = [];

        public bool HasSeveralUnlockedStages => Chapter.Count > 1;

        /// <summary>The event that the episode belongs to. If there is none, its ID is "".</summary>
        public MasterEvent Event = new() { id = "" };

        /// <summary>The rewards for event points, in ascending order of the points required.</summary>
        public List<PointReward> EventReward = [];

        /// <summary>The player's points in the event.</summary>
        public int Score => UserPrefs.Instance.User.EventScoresInfo.Find(score => score.eventId == Event.id)?.score ?? 0;

        /// <summary>Whether the ranking is based on gathered points.</summary>
        public bool IsGathering => Event.active_flag == EventKind.Gathering;

        /// <summary>Unit of the points in the ranking.</summary>
        public string RankingUnit => IsGathering ? " ポイント" : " いいね♥";

        /// <summary>Unit of the points required for rewards.</summary>
        public string RewardUnit => Event.active_flag == EventKind.ScoreAttack ? "♥" : "pt";

        /// <summary>
        /// Returns the event points for clearing a stage. 0 if they depend on how well the player does, or if there are
        /// no rewards for them.
        /// </summary>
        public int GetStagePoints(MasterStage stage) =>
            EventReward.Count > 0 && EventKind.HasFixedPoints(Event.active_flag) ? stage.event_point : 0;

        /// <summary>Returns the next reward for event points and the progress toward it, from 0 to 1.</summary>
        /// <returns>The last reward if all have been reached. Null if the event has no rewards.</returns>
        public (PointReward? Reward, float Progress) GetProgress()
        {
            if (EventReward.Count == 0)
            {
                Log.Line($"EventId={Event.id}: No Reward!");
                return (null, 0);
            }

            int score = Score;
            // If the score is exactly enough for a reward, return this reward with full progress.
            int next = EventReward.FindIndex(reward => reward.Point >= score);
            if (next < 0)
                next = EventReward.Count - 1;

            int previousPoints = next == 0 ? 0 : EventReward[next - 1].Point;
            int distance = EventReward[next].Point - previousPoints;
            float progress = distance <= 0 ? 1 : Math.Clamp((float)(score - previousPoints) / distance, 0, 1);
            return (EventReward[next], progress);
        }
    }

    /// <summary>
    /// All visible episodes: first events, then quests and side stories, then the main story. Each group starts with
    /// the latest episode.
    /// </summary>
    public List<EpisodeInfoT> EpisodeList { get; private set; } = [];

    /// <summary>
    /// The earliest main episode with uncleared stages, or null. The list starts with the latest episode.
    /// </summary>
    public EpisodeInfoT? NextEpisode =>
        EpisodeList.FindLast(static episode => episode is { Category: StageCategory.Main, Complete: false });

    /// <summary>Returns the next uncleared stage of a main episode. Always null for other episodes.</summary>
    public static ChapterInfoT? GetNextChapter(EpisodeInfoT episode)
    {
        if (episode.Category != StageCategory.Main)
            return null;
        return episode.Chapter.Where(static chapter => chapter.State != StoryState.Cleared).MinBy(static chapter => chapter.Stage.stage_index);
    }

    /// <summary>Rebuilds the list.</summary>
    public void Init()
    {
        EpisodeList = [];
        var stages = Logined.Instance.IsLogined ? WebMasterData.Instance.Master?.masterStage : null;
        if (stages == null)
            return;

        var episodes =
            from chapter in GetVisibleChapters(stages)
            group chapter by (Category: chapter.Stage.category, EpisodeId: chapter.Stage.episode_id) into chapters
            // Events are sorted by stage index. Everything else is sorted by episode.
            let episodeOrder = chapters.Key.Category == StageCategory.Event ? 0 : chapters.Key.EpisodeId
            orderby chapters.Key.Category descending, episodeOrder descending, chapters.First().Stage.stage_index descending
            select CreateEpisode([.. chapters], stages);
        EpisodeList = [.. episodes];
    }

    static List<ChapterInfoT> GetVisibleChapters(List<MasterStage> stages)
    {
        var stagesById = new Dictionary<string, MasterStage>();
        foreach (var stage in stages)
            stagesById.TryAdd(stage.id ?? "", stage);

        List<ChapterInfoT> chapters = [];
        foreach (var story in UserPrefs.Instance.User.StoryInfo)
        {
            if (string.IsNullOrEmpty(story.storyId) || story.state == StoryState.Locked)
                continue;

            if (!stagesById.TryGetValue(story.storyId, out var stage))
                Log.Line($"masterStage: id={story.storyId} NotFind!");
            else if (IsVisible(stage))
                chapters.Add(new ChapterInfoT { Stage = stage, State = story.state, ClearRank = story.clearRank, GalleryState = GetGalleryState(stage) });
        }

        return chapters;
    }

    static bool IsVisible(MasterStage stage)
    {
        if (!stage.IsInUse || stage.episode_id == 0)
            return false;
        return HomeEvent.IsOpenNow(stage) || IsRequestedFromHome(stage);
    }

    /// <summary>
    /// Returns whether the stage belongs to an announced or closed event. Always false unless another screen has opened
    /// this one to show an event.
    /// </summary>
    static bool IsRequestedFromHome(MasterStage stage)
    {
        if (!StoryMain.FromHomeEvent || stage.category != StageCategory.Event)
            return false;
        return HomeEvent.GetEventTimeRange(stage) is HomeEvent.TimeRangeT.Announce or HomeEvent.TimeRangeT.Close;
    }

    static int GetGalleryState(MasterStage stage)
    {
        if (string.IsNullOrEmpty(stage.clear_gift_id))
            return 0;
        return UserPrefs.Instance.User.GalleryInfo.Find(gallery => gallery.galleryId == stage.clear_gift_id)?.galleryState ?? 0;
    }

    static EpisodeInfoT CreateEpisode(List<ChapterInfoT> chapters, List<MasterStage> stages)
    {
        var first = chapters[0].Stage;
        int stageCount = stages.Count(stage => stage.IsInUse && stage.category == first.category && stage.episode_id == first.episode_id);

        var episode = new EpisodeInfoT
        {
            Category = first.category, EpisodeId = first.episode_id, BannerImage = first.image_path, OpenText = first.condition_message1,
            Chapter = [.. chapters.OrderByDescending(static chapter => chapter.Stage.section_id)],
            ChapterMax = stageCount, ChapterOpenCnt = chapters.Count,
            Complete = chapters.Count(static chapter => chapter.State == StoryState.Cleared) >= stageCount,
        };

        if (episode.Category == StageCategory.Event)
            SetEvent(episode);

        return episode;
    }

    static void SetEvent(EpisodeInfoT episode)
    {
        var master = WebMasterData.Instance.Master!;
        string id = episode.Chapter[0].Stage.event_id;
        if (string.IsNullOrEmpty(id))
            return;

        if (master.masterEvent?.Find(row => row.id == id) is not { } eventRow)
        {
            Log.Line($"Event={id}: no find master");
            return;
        }

        episode.Event = eventRow;
        episode.EventReward = master.PointRewards(id);
    }
}
