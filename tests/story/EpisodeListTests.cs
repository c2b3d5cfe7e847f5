using kxpackage;
using net;
using static Velmira.StoryScenarioData;

namespace Velmira.Tests.Story;

public sealed class EpisodeListTests : IDisposable
{
    readonly TestHost host = new();

    public EpisodeListTests()
    {
        MasterTables.Load(new ResponseMasterGetList
        {
            masterStage =
            [
                CreateStage("main1", StageCategory.Main, episode: 1, section: 1, index: 1),
                CreateStage("main2", StageCategory.Main, episode: 1, section: 2, index: 2),
                CreateStage("main3", StageCategory.Main, episode: 2, section: 1, index: 3),
                CreateStage("main4", StageCategory.Main, episode: 2, section: 2, index: 4),
                CreateStage("side", StageCategory.Side, episode: 1, section: 1, index: 5),
                CreateStage("tuesday", StageCategory.Side, episode: 7, section: 1, index: 6, weekday: 2),
                CreateStage("friday", StageCategory.Side, episode: 8, section: 1, index: 7, weekday: 5),
                CreateStage("old", StageCategory.Event, episode: 30, section: 1, index: 50, eventId: "old"),
                CreateStage("low", StageCategory.Event, episode: 32, section: 1, index: 60, eventId: "low"),
                CreateStage("high1", StageCategory.Event, episode: 31, section: 1, index: 70, eventId: "high"),
                CreateStage("high2", StageCategory.Event, episode: 31, section: 2, index: 61, eventId: "high"),
                CreateStage("tutorial", StageCategory.Tutorial, episode: 50, section: 1, index: 9),
                // These rows have no data_type, so they aren't in use.
                new() { id = "unused", category = StageCategory.Main, episode_id = 1 }, new(),
            ],
            masterEvent =
            [
                CreateEvent("old", closeDate: "2027-01-05 00:00:00"), CreateEvent("low", closeDate: "2027-01-09 00:00:00"),
                CreateEvent("high", closeDate: "2027-01-09 00:00:00"),
            ],
            masterEventReward =
            [
                new() { event_id = "high", point = 30 }, new() { event_id = "high", point = 10 }, new() { event_id = "low", point = 5 },
            ],
        });
        Logined.Instance.IsLogined = true;
        // A Tuesday
        DateTimeHelper.RegisterServerTime(new DateTimeOffset(2027, 1, 5, 12, 0, 0, TimeSpan.FromHours(9)).ToUnixTimeSeconds());
    }

    public void Dispose() => host.Dispose();

    [Fact]
    public void Events_are_listed_before_quests_and_main_episodes()
    {
        var data = CreateList("main1 3", "main2 3", "main3 3", "main4 2", "side 1", "tuesday 1", "friday 1", "old 1", "low 1", "high1 1", "high2 1",
            "tutorial 1", "unused 1", "unknown 1");
        Assert.Equal(["high2 high1", "low", "tuesday", "side", "main4 main3", "main2 main1"],
            data.EpisodeList.Select(episode => string.Join(' ', episode.Chapter.Select(chapter => chapter.Stage.id))));
        Assert.Equal([10, 30], data.EpisodeList[0].EventReward.Select(reward => reward.Point));
        Assert.Equal(["high", "low", "", "", "", ""], data.EpisodeList.Select(episode => episode.Event.id));
        Assert.Contains("masterStage: id=unknown NotFind!", host.LogLines);

        StoryMain.FromHomeEvent = true;
        data.Init();
        Assert.Contains(data.EpisodeList, episode => episode.Event.id == "old");
    }

    /// <param name="stages">IDs and states of the player's stages.</param>
    /// <param name="episodes">Unlocked and total stages of each episode. A plus marks completed episodes.</param>
    /// <param name="nextStage">ID of the next stage, or "" if there is none.</param>
    [Theory]
    [InlineData("main1 1", "1/2", "main1")]
    [InlineData("main1 3;main2 2", "2/2", "main2")]
    [InlineData("main1 3;main2 3;main3 1", "1/2 2/2+", "main3")]
    [InlineData("main1 3;main2 3;main3 3;main4 3", "2/2+ 2/2+", "")]
    [InlineData("main1 0", "", "")]
    public void Next_stage_is_the_first_one_not_cleared(string stages, string episodes, string nextStage)
    {
        var data = CreateList(stages.Split(';'));
        Assert.Equal(episodes, string.Join(' ', data.EpisodeList.Select(FormatProgress)));
        Assert.Equal(nextStage, data.NextEpisode is { } episode ? GetNextChapter(episode)!.Stage.id : "");

        static string FormatProgress(EpisodeInfoT episode) => $"{episode.ChapterOpenCnt}/{episode.ChapterMax}{(episode.Complete ? "+" : "")}";
    }

    [Theory]
    [InlineData("2027-01-07 17:00:00", "2日")]
    [InlineData("2027-01-05 15:59:00", "3時間")]
    [InlineData("2027-01-05 12:59:30", "60分")]
    [InlineData("2027-01-05 12:00:10", "1分")]
    [InlineData("2027-01-05 11:59:30", "1分")]
    [InlineData("2027-01-05 09:30:00", "-2時間")]
    public void Remaining_time_is_shown_in_its_largest_unit(string date, string left) => Assert.Equal(left, StoryMain.GetLeftTime(date));

    /// <param name="stages">The player's stages. Each consists of its ID and its <see cref="StoryState"/>.</param>
    static StoryScenarioData CreateList(params string[] stages)
    {
        var progress = stages.Select(static stage => stage.Split(' '))
            .Select(static parts => new StoryInfo { storyId = parts[0], state = int.Parse(parts[1]) });
        UserPrefs.Instance.WebSetStoryInfo([.. progress]);
        var data = new SceneObject("Story").Add<StoryScenarioData>();
        data.Init();
        return data;
    }

    static MasterStage CreateStage(string id, int category, int episode, int section, int index, int weekday = 0, string eventId = "") => new()
    {
        id = id, category = category, episode_id = episode, section_id = section, stage_index = index, condition_week = weekday,
        event_id = eventId, data_type = DataType.InUse, open_at = "", close_at = "", clear_gift_id = "",
    };

    static MasterEvent CreateEvent(string id, string closeDate) => new()
    {
        id = id, announce_at = "2027-01-01 00:00:00", open_at = "2027-01-02 00:00:00", close_at = closeDate, end_at = "2027-01-20 00:00:00",
    };
}
