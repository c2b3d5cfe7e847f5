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
                Stage("main1", 1, 1, 1, 1), Stage("main2", 1, 1, 2, 2), Stage("main3", 1, 2, 1, 3), Stage("main4", 1, 2, 2, 4),
                Stage("side", 2, 1, 1, 5), Stage("tuesday", 2, 7, 1, 6, week: 2), Stage("friday", 2, 8, 1, 7, week: 5),
                Stage("old", 3, 30, 1, 50, evt: "old"), Stage("low", 3, 32, 1, 60, evt: "low"), Stage("high1", 3, 31, 1, 70, evt: "high"),
                Stage("high2", 3, 31, 2, 61, evt: "high"), Stage("tutorial", 4, 50, 1, 9), new() { id = "unused", category = 1, episode_id = 1 }, new(),
            ],
            masterEvent = [Event("old", "2027-01-05 00:00:00"), Event("low", "2027-01-09 00:00:00"), Event("high", "2027-01-09 00:00:00")],
            masterEventReward = [new() { event_id = "high", point = 30 }, new() { event_id = "high", point = 10 }, new() { event_id = "low", point = 5 }],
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

    [Theory]
    [InlineData("main1 1", "1/2", "main1")]
    [InlineData("main1 3;main2 2", "2/2", "main2")]
    [InlineData("main1 3;main2 3;main3 1", "1/2 2/2+", "main3")]
    [InlineData("main1 3;main2 3;main3 3;main4 3", "2/2+ 2/2+", "")]
    [InlineData("main1 0", "", "")]
    public void Next_stage_is_the_first_one_not_cleared(string stages, string episodes, string next)
    {
        var data = CreateList(stages.Split(';'));
        Assert.Equal(episodes, string.Join(' ', data.EpisodeList.Select(one => $"{one.ChapterOpenCnt}/{one.ChapterMax}{(one.Complete ? "+" : "")}")));
        Assert.Equal(next, data.NextEpisode is { } episode ? GetNextChapter(episode)!.Stage.id : "");
    }

    [Theory]
    [InlineData("2027-01-07 17:00:00", "2日")]
    [InlineData("2027-01-05 15:59:00", "3時間")]
    [InlineData("2027-01-05 12:59:30", "60分")]
    [InlineData("2027-01-05 12:00:10", "1分")]
    [InlineData("2027-01-05 11:59:30", "1分")]
    [InlineData("2027-01-05 09:30:00", "-2時間")]
    public void Remaining_time_is_shown_in_its_largest_unit(string date, string left) => Assert.Equal(left, StoryMain.GetLeftTime(date));

    static StoryScenarioData CreateList(params string[] stages)
    {
        UserPrefs.Instance.WebSetStoryInfo([.. stages.Select(stage => stage.Split(' '))
            .Select(stage => new StoryInfo { storyId = stage[0], state = int.Parse(stage[1]) })]);
        var data = new SceneObject("Story").Add<StoryScenarioData>();
        data.Init();
        return data;
    }

    static MasterStage Stage(string id, int category, int episode, int section, int index, int week = 0, string evt = "") => new()
    {
        id = id, category = category, episode_id = episode, section_id = section, stage_index = index, condition_week = week, event_id = evt,
        data_type = 1, open_at = "", close_at = "", clear_gift_id = "",
    };

    static MasterEvent Event(string id, string close) => new()
    {
        id = id, announce_at = "2027-01-01 00:00:00", open_at = "2027-01-02 00:00:00", close_at = close, end_at = "2027-01-20 00:00:00",
    };
}
