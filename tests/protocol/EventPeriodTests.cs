using net;
using static Velmira.HomeEvent;

namespace Velmira.Tests.Protocol;

public sealed class EventPeriodTests : IDisposable
{
    /// <summary>Values of <see cref="MasterStage.condition_week"/>.</summary>
    const int Saturday = 6, Sunday = 7;

    readonly TestDevice device = new();

    public void Dispose() => device.Dispose();

    [Theory]
    [InlineData("00:59:59", TimeRangeT.Before)]
    [InlineData("01:00:00", TimeRangeT.Announce)]
    [InlineData("02:00:00", TimeRangeT.Open)]
    [InlineData("02:30:00", TimeRangeT.Open, TimeRangeT.Hide)]
    [InlineData("03:00:00", TimeRangeT.Close)]
    [InlineData("04:00:00", TimeRangeT.End)]
    public void Phase_starts_at_its_time_in_Japan(string japanTime, TimeRangeT expectedPhase, TimeRangeT? expectedVotePhase = null)
    {
        var gameEvent = new MasterEvent { announce_at = TimeAt(1), open_at = TimeAt(2), close_at = TimeAt(3), end_at = TimeAt(4) };
        var vote = new MasterVote { announce_at = TimeAt(1), open_at = TimeAt(2), hide_at = TimeAt(2, minute: 30), close_at = TimeAt(3), end_at = TimeAt(4) };
        device.Host.UtcNow = FromJapanTime($"2026-04-01 {japanTime}");
        Logined.Instance.IsLogined = true;

        Assert.Equal(expectedPhase, GetEventTimeRange(gameEvent));
        // Only votes have a phase in which the results are hidden.
        Assert.Equal(expectedVotePhase ?? expectedPhase, GetVoteTimeRange(vote));
    }

    [Fact]
    public void Events_and_votes_have_not_begun_without_a_login()
    {
        Assert.Equal(TimeRangeT.Before, GetEventTimeRange(new MasterEvent()));
        Assert.Equal(TimeRangeT.Before, GetVoteTimeRange(new MasterVote()));
    }

    [Fact]
    public void Missing_times_count_as_past()
    {
        var voteWithoutHideTime = new MasterVote { announce_at = TimeAt(1), open_at = TimeAt(2), close_at = TimeAt(20), end_at = TimeAt(21) };
        Logined.Instance.IsLogined = true;
        Assert.Equal(TimeRangeT.End, GetEventTimeRange(new MasterEvent()));
        Assert.Equal(TimeRangeT.Hide, GetVoteTimeRange(voteWithoutHideTime));
    }

    [Fact]
    public void Stage_of_an_unknown_event_is_not_an_event_stage()
    {
        Logined.Instance.IsLogined = true;
        Assert.Equal(TimeRangeT.NotEvent, GetEventTimeRange(new MasterStage { category = StageCategory.Event, event_id = "evt_none" }));
    }

    [Theory]
    [InlineData(Saturday, WeeklyQuestT.NoMatch)]
    [InlineData(Sunday, WeeklyQuestT.MatchDay)]
    public void Weekly_quest_is_open_on_its_weekday_in_Japan(int weekday, WeeklyQuestT expectedState)
    {
        var quest = new MasterStage { category = StageCategory.Side, condition_week = weekday };
        StartSundayInJapan();
        Assert.Equal(expectedState, GetWeeklyQuest(quest));
        Assert.Equal(SubScenarioT.NotSubScenario, GetSubScenario(quest));
    }

    [Theory]
    [InlineData(null, SubScenarioT.Open)]
    [InlineData("2026-04-05 13:00:00", SubScenarioT.Close)]
    public void Side_story_without_a_weekday_opens_at_its_time(string? openAt, SubScenarioT expectedState)
    {
        var story = new MasterStage { category = StageCategory.Side, open_at = openAt!, close_at = "2027-01-01 00:00:00" };
        StartSundayInJapan();
        Assert.Equal(expectedState, GetSubScenario(story));
        Assert.Equal(WeeklyQuestT.NotQuestStage, GetWeeklyQuest(story));
    }

    /// <summary>Logs in when Sunday begins in Japan. In UTC, it's still Saturday.</summary>
    void StartSundayInJapan()
    {
        device.Host.UtcNow = FromJapanTime("2026-04-05 00:00:00");
        Logined.Instance.IsLogined = true;
    }

    static DateTime FromJapanTime(string time) => DateTime.Parse(time).AddHours(-9);

    static string TimeAt(int hour, int minute = 0) => $"2026-04-01 {hour:00}:{minute:00}:00";
}
