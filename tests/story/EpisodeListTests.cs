using kxpackage;
using net;
using static net.StoryState;
using static Velmira.StoryScenarioData;

namespace Velmira.Tests.Story;

/// <summary>Tests the list on the story screen. It shows the player's stages, grouped into episodes.</summary>
public sealed class EpisodeListTests : IDisposable
{
    /// <summary>The current time. It is a Tuesday.</summary>
    static readonly DateTimeOffset Now = new(2027, 1, 5, 12, 0, 0, TimeSpan.FromHours(9));

    static readonly string[] MainStages = ["main1-1", "main1-2", "main2-1", "main2-2"];

    readonly TestHost host = new();

    public EpisodeListTests()
    {
        MasterTables.Load(new ResponseMasterGetList
        {
            masterStage =
            [
                CreateStage("main1-1", StageCategory.Main, episode: 1, section: 1, index: 1),
                CreateStage("main1-2", StageCategory.Main, episode: 1, section: 2, index: 2),
                CreateStage("main2-1", StageCategory.Main, episode: 2, section: 1, index: 3),
                CreateStage("main2-2", StageCategory.Main, episode: 2, section: 2, index: 4),
                CreateStage("side", StageCategory.Side, episode: 1, section: 1, index: 5),
                CreateStage("tuesdayQuest", StageCategory.Side, episode: 7, section: 1, index: 6, weekday: DayOfWeek.Tuesday),
                CreateStage("fridayQuest", StageCategory.Side, episode: 8, section: 1, index: 7, weekday: DayOfWeek.Friday),
                CreateStage("tutorial", StageCategory.Tutorial, episode: 50, section: 1, index: 9),
                // Events are sorted by index, not by episode. Their stages are sorted by section, not by index.
                CreateStage("endedEvent1", StageCategory.Event, episode: 30, section: 1, index: 50, eventId: "endedEvent"),
                CreateStage("firstEvent1", StageCategory.Event, episode: 32, section: 1, index: 60, eventId: "firstEvent"),
                CreateStage("latestEvent1", StageCategory.Event, episode: 31, section: 1, index: 70, eventId: "latestEvent"),
                CreateStage("latestEvent2", StageCategory.Event, episode: 31, section: 2, index: 61, eventId: "latestEvent"),
                // These rows have no data_type, so they aren't in use.
                new() { id = "unused", category = StageCategory.Main, episode_id = 1 }, new(),
            ],
            masterEvent =
            [
                CreateEvent("endedEvent", closeDate: "2027-01-05 00:00:00"), CreateEvent("firstEvent", closeDate: "2027-01-09 00:00:00"),
                CreateEvent("latestEvent", closeDate: "2027-01-09 00:00:00"),
            ],
            masterEventReward =
            [
                new() { event_id = "latestEvent", point = 30 }, new() { event_id = "latestEvent", point = 10 },
                new() { event_id = "firstEvent", point = 5 },
            ],
        });
        Logined.Instance.IsLogined = true;
        DateTimeHelper.RegisterServerTime(Now.ToUnixTimeSeconds());
    }

    public void Dispose() => host.Dispose();

    [Fact]
    public void Events_are_listed_before_quests_and_main_episodes_and_the_latest_come_first()
    {
        var list = CreateList([.. MainStages, "side", "tuesdayQuest", "firstEvent1", "latestEvent1", "latestEvent2"]);

        Assert.Equal(
            [["latestEvent2", "latestEvent1"], ["firstEvent1"], ["tuesdayQuest"], ["side"], ["main2-2", "main2-1"], ["main1-2", "main1-1"]],
            list.EpisodeList.Select(episode => episode.Chapter.Select(chapter => chapter.Stage.id)));
    }

    [Theory]
    [InlineData("fridayQuest")]
    [InlineData("endedEvent1")]
    [InlineData("tutorial")]
    [InlineData("unused")]
    public void Closed_or_unused_stages_and_tutorials_are_not_listed(string stage) =>
        Assert.Empty(CreateList(stage).EpisodeList);

    [Fact]
    public void Ended_event_is_listed_if_the_home_screen_opens_it()
    {
        StoryMain.FromHomeEvent = true;

        var episode = Assert.Single(CreateList("endedEvent1").EpisodeList);

        Assert.Equal("endedEvent", episode.Event.id);
    }

    [Fact]
    public void Stage_missing_from_the_master_data_is_logged_and_not_listed()
    {
        var list = CreateList("unknown");

        Assert.Empty(list.EpisodeList);
        Assert.Contains("masterStage: id=unknown NotFind!", host.LogLines);
    }

    [Fact]
    public void Only_event_episodes_have_an_event()
    {
        var list = CreateList("latestEvent1", "firstEvent1", "side", "main1-1");

        Assert.Equal(["latestEvent", "firstEvent", "", ""], list.EpisodeList.Select(episode => episode.Event.id));
    }

    [Fact]
    public void Rewards_of_an_event_are_sorted_by_points()
    {
        var episode = Assert.Single(CreateList("latestEvent1").EpisodeList);

        Assert.Equal([10, 30], episode.EventReward.Select(reward => reward.Point));
    }

    /// <param name="nextStage">Null if there is none.</param>
    /// <param name="states">States of the main stages that the player has reached, in order.</param>
    [Theory]
    [InlineData("main1-1", New)]
    [InlineData("main1-2", Cleared, Tried)]
    [InlineData("main2-1", Cleared, Cleared, New)]
    [InlineData(null, Cleared, Cleared, Cleared, Cleared)]
    [InlineData(null, Locked)]
    public void Next_stage_is_the_first_main_stage_not_cleared(string? nextStage, params int[] states)
    {
        var nextEpisode = CreateListOfMainStages(states).NextEpisode;
        var nextChapter = nextEpisode == null ? null : GetNextChapter(nextEpisode);

        Assert.Equal(nextStage, nextChapter?.Stage.id);
    }

    /// <summary>The episode has two stages.</summary>
    /// <param name="states">States of the stages that the player has reached.</param>
    [Theory]
    [InlineData(false, New)]
    [InlineData(false, Cleared, Tried)]
    [InlineData(true, Cleared, Cleared)]
    public void Episode_is_complete_once_all_its_stages_are_cleared(bool isComplete, params int[] states)
    {
        EpisodeInfoT episode = Assert.Single(CreateListOfMainStages(states).EpisodeList);

        Assert.Equal(isComplete, episode.Complete);
        Assert.Equal(states.Length, episode.ChapterOpenCnt);
        Assert.Equal(2, episode.ChapterMax);
    }

    [Fact]
    public void Locked_stage_is_not_listed() => Assert.Empty(CreateListOfMainStages(Locked).EpisodeList);

    /// <summary>Minutes are rounded up. The last one is still shown shortly after the date.</summary>
    /// <param name="timeLeft">Days, hours, minutes and seconds until the date. Negative if the date has passed.</param>
    [Theory]
    [InlineData("2.05:00:00", "2日")]
    [InlineData("03:59:00", "3時間")]
    [InlineData("00:59:30", "60分")]
    [InlineData("00:00:10", "1分")]
    [InlineData("-00:00:30", "1分")]
    [InlineData("-02:30:00", "-2時間")]
    public void Remaining_time_is_shown_in_its_largest_unit(string timeLeft, string text)
    {
        DateTimeOffset date = Now + TimeSpan.Parse(timeLeft);
        Assert.Equal(text, StoryMain.GetLeftTime($"{date:yyyy-MM-dd HH:mm:ss}"));
    }

    /// <summary>Creates the list for a player who has unlocked these stages, but not played them.</summary>
    static StoryScenarioData CreateList(params string[] stages) =>
        CreateList(stages.Select(static stage => new StoryInfo { storyId = stage, state = New }));

    static StoryScenarioData CreateListOfMainStages(params int[] states) =>
        CreateList(states.Select(static (state, i) => new StoryInfo { storyId = MainStages[i], state = state }));

    static StoryScenarioData CreateList(IEnumerable<StoryInfo> progress)
    {
        UserPrefs.Instance.WebSetStoryInfo([.. progress]);
        var list = new SceneObject("Story").Add<StoryScenarioData>();
        list.Init();
        return list;
    }

    static MasterStage CreateStage(string id, int category, int episode, int section, int index, DayOfWeek? weekday = null, string eventId = "") => new()
    {
        id = id, category = category, episode_id = episode, section_id = section, stage_index = index, condition_week = (int)(weekday ?? 0),
        event_id = eventId, data_type = DataType.InUse, open_at = "", close_at = "", clear_gift_id = "",
    };

    static MasterEvent CreateEvent(string id, string closeDate) => new()
    {
        id = id, announce_at = "2027-01-01 00:00:00", open_at = "2027-01-02 00:00:00", close_at = closeDate, end_at = "2027-01-20 00:00:00",
    };
}
