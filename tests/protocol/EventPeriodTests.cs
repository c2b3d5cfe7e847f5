using net;
using static Velmira.HomeEvent;

namespace Velmira.Tests.Protocol;

public sealed class EventPeriodTests : IDisposable
{
    /// <summary>Values of <see cref="MasterStage.condition_week"/>.</summary>
    const int Saturday = 6, Sunday = 7;

    readonly TestDevice device = new();

    public void Dispose() => device.Dispose();

    /// <param name="expectedVotePhase">Null if a vote has the same phase. Only votes have one that hides the results.</param>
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
        Assert.Equal(expectedVotePhase ?? expectedPhase, GetVoteTimeRange(vote));
    }

    [Fact]
    public void Events_and_votes_have_not_begun_without_a_login()
    {
        string yesterday = "2026-03-31 00:00:00";

        Assert.Equal(TimeRangeT.Before, GetEventTimeRange(new MasterEvent { announce_at = yesterday, open_at = yesterday }));
        Assert.Equal(TimeRangeT.Before, GetVoteTimeRange(new MasterVote { announce_at = yesterday, open_at = yesterday }));
    }

    [Fact]
    public void Event_without_times_has_ended()
    {
        Logined.Instance.IsLogined = true;

        Assert.Equal(TimeRangeT.End, GetEventTimeRange(new MasterEvent()));
    }

    [Fact]
    public void Vote_without_a_hide_time_hides_its_results_from_the_start()
    {
        // It's noon.
        var vote = new MasterVote { announce_at = TimeAt(1), open_at = TimeAt(2), close_at = TimeAt(20), end_at = TimeAt(21) };
        Logined.Instance.IsLogined = true;

        Assert.Equal(TimeRangeT.Hide, GetVoteTimeRange(vote));
    }

    [Fact]
    public void Stage_of_an_unknown_event_is_not_an_event_stage()
    {
        var stage = new MasterStage { category = StageCategory.Event, event_id = "evt_none" };
        Logined.Instance.IsLogined = true;

        Assert.Equal(TimeRangeT.NotEvent, GetEventTimeRange(stage));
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
    [InlineData("2026-04-05 13:00:00", SubScenarioT.Close)] // It opens later today.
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
