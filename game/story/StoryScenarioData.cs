using net;

namespace Velmira;

/// <summary>
/// The episodes that the story screen lists, made of the player's progress and the tables. The rankings of events are in
/// StoryScenarioData.Ranking.cs.
/// </summary>
public partial class StoryScenarioData : Component
{
    /// <summary>A stage with the player's progress.</summary>
    public class ChapterInfoT
    {
        public MasterStage Stage = new();
        public int State, GalleryState, ClearRank;
    }

    /// <summary>The stages of an episode, the newest first.</summary>
    public class EpisodeInfoT
    {
        public int Category, EpisodeId;
        public string BannerImage = "", OpenText = "";
        public bool Complete;
        public int ChapterMax, ChapterOpenCnt;
        public List<ChapterInfoT> Chapter = [];

        /// <summary>An empty record when the episode belongs to no event.</summary>
        public MasterEvent Event = new() { id = "" };

        /// <summary>By ascending points.</summary>
        public List<PointReward> EventReward = [];

        /// <summary>The player's points in the event.</summary>
        public int Score => UserPrefs.Instance.User.EventScoresInfo.Find(score => score.eventId == Event.id)?.score ?? 0;

        /// <summary>The places of the event go by gathered points.</summary>
        public bool IsGathering => Event.active_flag == EventKind.Gathering;

        /// <summary>What the places go by.</summary>
        public string RankingUnit => IsGathering ? " ポイント" : " いいね♥";

        /// <summary>What the rewards take.</summary>
        public string RewardUnit => Event.active_flag == EventKind.ScoreAttack ? "♥" : "pt";

        /// <summary>The reward that comes next, or the last one, and how much of the way to it is done.</summary>
        public (PointReward? Reward, float Part) GetProgress()
        {
            if (EventReward.Count == 0)
            {
                Log.Line($"EventId={Event.id}: No Reward!");
                return (null, 0);
            }
            int score = Score, next = EventReward.FindIndex(reward => reward.Point >= score);
            if (next < 0)
                next = EventReward.Count - 1;
            int from = next == 0 ? 0 : EventReward[next - 1].Point;
            int distance = EventReward[next].Point - from;
            return (EventReward[next], distance <= 0 ? 1 : Math.Clamp((float)(score - from) / distance, 0, 1));
        }
    }

    /// <summary>Events first, then quests and side stories, then the main story; the newest first in each.</summary>
    public List<EpisodeInfoT> EpisodeList { get; private set; } = [];

    /// <summary>The main episode that goes on; null when the player has cleared them all.</summary>
    public EpisodeInfoT? NextEpisode =>
        EpisodeList.FindLast(static episode => episode is { Category: StageCategory.Main, Complete: false });

    /// <summary>The stage that comes next in a main episode.</summary>
    public static ChapterInfoT? GetNextChapter(EpisodeInfoT episode) => episode.Category != StageCategory.Main ? null
        : episode.Chapter.Where(static chapter => chapter.State != StoryState.Cleared).MinBy(static chapter => chapter.Stage.stage_index);

    /// <summary>Lists the episodes anew.</summary>
    public void Init()
    {
        var stages = Logined.Instance.IsLogined ? WebMasterData.Instance.Master?.masterStage : null;
        EpisodeList = stages == null ? [] :
        [
            .. GetVisibleChapters(stages).GroupBy(static chapter => (chapter.Stage.category, chapter.Stage.episode_id))
                .OrderByDescending(static episode => episode.First().Stage.stage_index)
                .Select(episode => CreateEpisode([.. episode], stages))
                .OrderByDescending(static episode => episode.Category)
                .ThenByDescending(static episode => episode.Category == StageCategory.Event ? 0 : episode.EpisodeId),
        ];
    }

    static List<ChapterInfoT> GetVisibleChapters(List<MasterStage> stages)
    {
        var stagesById = new Dictionary<string, MasterStage>();
        foreach (var stage in stages)
            stagesById.TryAdd(stage.id ?? "", stage);
        List<ChapterInfoT> chapters = [];
        foreach (var story in UserPrefs.Instance.User.StoryInfo)
        {
            if (string.IsNullOrEmpty(story.storyId) || story.state == 0)
                continue;
            if (!stagesById.TryGetValue(story.storyId, out var stage))
                Log.Line($"masterStage: id={story.storyId} NotFind!");
            else if (stage.data_type != 0 && stage.episode_id != 0 && (HomeEvent.IsOpenNow(stage) || IsRequestedFromHome(stage)))
                chapters.Add(new ChapterInfoT { Stage = stage, State = story.state, ClearRank = story.clearRank, GalleryState = GetGalleryState(stage) });
        }
        return chapters;
    }

    /// <summary>The home screen also leads to events that are announced or over.</summary>
    static bool IsRequestedFromHome(MasterStage stage) => StoryMain.FromHomeEvent && stage.category == StageCategory.Event
        && HomeEvent.GetEventTimeRange(stage) is HomeEvent.TimeRangeT.Announce or HomeEvent.TimeRangeT.Close;

    static int GetGalleryState(MasterStage stage) => string.IsNullOrEmpty(stage.clear_gift_id) ? 0
        : UserPrefs.Instance.User.GalleryInfo.Find(gallery => gallery.galleryId == stage.clear_gift_id)?.galleryState ?? 0;

    static EpisodeInfoT CreateEpisode(List<ChapterInfoT> chapters, List<MasterStage> stages)
    {
        var first = chapters[0].Stage;
        int stageCount = stages.Count(stage => stage.data_type != 0 && stage.category == first.category && stage.episode_id == first.episode_id);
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
