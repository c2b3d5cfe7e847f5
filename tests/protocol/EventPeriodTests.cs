using net;
using static Velmira.HomeEvent;

namespace Velmira.Tests.Protocol;

public sealed class EventPeriodTests : IDisposable
{
    readonly TestDevice device = new();

    public void Dispose() => device.Dispose();

    [Theory]
    [InlineData("2026-04-01 00:59:59", TimeRangeT.Before, TimeRangeT.Before)]
    [InlineData("2026-04-01 01:00:00", TimeRangeT.Announce, TimeRangeT.Announce)]
    [InlineData("2026-04-01 02:00:00", TimeRangeT.Open, TimeRangeT.Open)]
    [InlineData("2026-04-01 02:30:00", TimeRangeT.Open, TimeRangeT.Hide)]
    [InlineData("2026-04-01 03:00:00", TimeRangeT.Close, TimeRangeT.Close)]
    [InlineData("2026-04-01 04:00:00", TimeRangeT.End, TimeRangeT.End)]
    public void Phase_starts_at_its_time(string japanTime, TimeRangeT expectedEventPhase, TimeRangeT expectedVotePhase)
    {
        var gameEvent = new MasterEvent { announce_at = TimeAt(1), open_at = TimeAt(2), close_at = TimeAt(3), end_at = TimeAt(4) };
        var vote = new MasterVote { announce_at = TimeAt(1), open_at = TimeAt(2), hide_at = TimeAt(2, minute: 30), close_at = TimeAt(3), end_at = TimeAt(4) };
        device.Host.UtcNow = DateTime.Parse(japanTime).AddHours(-9);
        Assert.Equal((TimeRangeT.Before, TimeRangeT.Before), (GetEventTimeRange(gameEvent), GetVoteTimeRange(vote)));
        Logined.Instance.IsLogined = true;
        Assert.Equal((expectedEventPhase, expectedVotePhase), (GetEventTimeRange(gameEvent), GetVoteTimeRange(vote)));
    }

    [Fact]
    public void Missing_times_count_as_past()
    {
        Logined.Instance.IsLogined = true;
        Assert.Equal(TimeRangeT.End, GetEventTimeRange(new MasterEvent()));
        Assert.Equal(TimeRangeT.Hide, GetVoteTimeRange(new() { announce_at = TimeAt(1), open_at = TimeAt(2), close_at = TimeAt(20), end_at = TimeAt(21) }));
        Assert.Equal(TimeRangeT.NotEvent, GetEventTimeRange(new MasterStage { category = StageCategory.Event, event_id = "evt_none" }));
    }

    [Theory]
    [InlineData(0, null, WeeklyQuestT.NotQuestStage, SubScenarioT.Open)]
    [InlineData(0, "2026-04-05 13:00:00", WeeklyQuestT.NotQuestStage, SubScenarioT.Close)]
    [InlineData(7, null, WeeklyQuestT.MatchDay, SubScenarioT.NotSubScenario)]
    [InlineData(6, null, WeeklyQuestT.NoMatch, SubScenarioT.NotSubScenario)]
    public void Weekday_depends_on_Japanese_time(int weekday, string? openAt, WeeklyQuestT expectedQuest, SubScenarioT expectedScenario)
    {
        device.Host.UtcNow = new(2026, 4, 4, 15, 0, 0);
        Logined.Instance.IsLogined = true;
        var stage = new MasterStage { category = StageCategory.Side, condition_week = weekday, open_at = openAt!, close_at = "2027-01-01 00:00:00" };
        Assert.Equal((expectedQuest, expectedScenario), (GetWeeklyQuest(stage), GetSubScenario(stage)));
    }

    static string TimeAt(int hour, int minute = 0) => $"2026-04-01 {hour:00}:{minute:00}:00";
}
