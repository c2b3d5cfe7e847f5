/*
 * Derives phases from master data dates and the current time on each call and keeps no state, so
 * two calls can disagree when a date passes between them. Events and votes hand their dates to
 * GetPhase, while a stage is first resolved to its event through event_id. IsOpenNow chooses the
 * check by stage category and reduces its result to a yes or no. Without a login, the date checks
 * fall back to Before or to their "not" value, which leaves only Main stages open.
 */
using kxpackage;
using net;

namespace Velmira;

/// <summary>Determines whether events, votes and stages are open. All dates are in Japan time.</summary>
public partial class HomeEvent
{
    /// <summary>
    /// Phases of an event or vote. During <c>Hide</c>, players can still vote, but the ranks are hidden. During
    /// <c>Close</c>, the results are shown.
    /// </summary>
    public enum TimeRangeT
    {
        NotEvent,
        Before,
        Announce,
        Open,
        Close,
        End,
        /// <summary>
        /// Comes last here but falls between Open and Close in time, so don't compare phases by
        /// their numeric order. Only votes produce it.
        /// </summary>
        Hide,
    }

    public enum BannerTypeT
    {
        Home,
        Select,
        Detail,
    }

    public enum WeeklyQuestT
    {
        NotQuestStage,
        MatchDay,
        NoMatch,
    }

    public enum SubScenarioT
    {
        NotSubScenario,
        Open,
        Close,
    }

    public static TimeRangeT GetEventTimeRange(MasterEvent evt) => GetPhase(
        (evt.announce_at, TimeRangeT.Before), (evt.open_at, TimeRangeT.Announce),
        (evt.close_at, TimeRangeT.Open), (evt.end_at, TimeRangeT.Close));

    public static TimeRangeT GetVoteTimeRange(MasterVote vote) => GetPhase(
        (vote.announce_at, TimeRangeT.Before), (vote.open_at, TimeRangeT.Announce),
        (vote.hide_at, TimeRangeT.Open), (vote.close_at, TimeRangeT.Hide), (vote.end_at, TimeRangeT.Close));

    /// <summary>
    /// NotEvent also covers a missing login and master data that isn't loaded, so callers can't
    /// tell these from a stage outside events.
    /// </summary>
    public static TimeRangeT GetEventTimeRange(MasterStage stage)
    {
        if (!Logined.Instance.IsLogined || stage.category != StageCategory.Event || string.IsNullOrEmpty(stage.event_id))
            return TimeRangeT.NotEvent;

        var events = WebMasterData.Instance.Master?.masterEvent;
        if (events == null)
            return TimeRangeT.NotEvent;

        foreach (var evt in events)
        {
            if (evt.id == stage.event_id)
                return GetEventTimeRange(evt);
        }

        // An event_id without a matching row is logged and treated like a stage without an event,
        // which keeps the stage closed in IsOpenNow.
        Log.Line($"masterEvent: id={stage.event_id} NotFind!");
        return TimeRangeT.NotEvent;
    }

    public static string GetEventTimeRangeBannerPath(MasterEvent evt, BannerTypeT banner)
    {
        if (!Logined.Instance.IsLogined)
            return "";

        var (id, sizeSuffix) = banner switch
        {
            BannerTypeT.Home => (evt.home_banner_id, "_L"),
            BannerTypeT.Select => (evt.event_select_banner_id, "_S"),
            BannerTypeT.Detail => (evt.event_info_banner_id, "_L"),
            _ => ("", ""),
        };

        // An empty id skips the lookup, so an event without a banner and an unknown banner type
        // end in the same log entry and empty result.
        string path = string.IsNullOrEmpty(id) ? "" : WebMasterData.Instance.GetBannerImagePath(id);
        if (string.IsNullOrEmpty(path))
        {
            Log.Line($"Event={evt.id} BannerId=[{id}] no find master");
            return "";
        }

        return path + sizeSuffix + GetPhaseSuffix(GetEventTimeRange(evt));
    }

    static string GetPhaseSuffix(TimeRangeT phase) => phase switch
    {
        TimeRangeT.Before or TimeRangeT.Announce => "_yo",
        TimeRangeT.Open => "_st",
        TimeRangeT.Close or TimeRangeT.End => "_en",
        _ => "",
    };

    /// <summary>Returns whether the stage is a weekly quest, and whether it's available today.</summary>
    public static WeeklyQuestT GetWeeklyQuest(MasterStage stage)
    {
        if (!Logined.Instance.IsLogined || stage.condition_week == 0)
            return WeeklyQuestT.NotQuestStage;

        // DayOfWeek counts Sunday as 0, the value that marks a stage without a weekday, so only
        // Sunday needs converting; Monday to Saturday are already 1 to 6.
        var day = DateTimeHelper.JstNow().DayOfWeek;
        // The master data numbers the weekdays from Monday (1) to Sunday (7).
        int today = day == DayOfWeek.Sunday ? 7 : (int)day;
        return stage.condition_week == today ? WeeklyQuestT.MatchDay : WeeklyQuestT.NoMatch;
    }

    public static SubScenarioT GetSubScenario(MasterStage stage)
    {
        // Side stages with a weekday belong to GetWeeklyQuest. IsOpenNow splits them by the same
        // condition, so change both together.
        if (!Logined.Instance.IsLogined || stage.category != StageCategory.Side || stage.condition_week != 0)
            return SubScenarioT.NotSubScenario;
        return DateTimeHelper.IsOpenNow(stage.open_at, stage.close_at) ? SubScenarioT.Open : SubScenarioT.Close;
    }

    /// <summary>Returns whether the story screen currently lists the stage.</summary>
    public static bool IsOpenNow(MasterStage stage) => stage.category switch
    {
        StageCategory.Main => true,
        StageCategory.Side when stage.condition_week != 0 => GetWeeklyQuest(stage) == WeeklyQuestT.MatchDay,
        StageCategory.Side => GetSubScenario(stage) == SubScenarioT.Open,
        StageCategory.Event => GetEventTimeRange(stage) == TimeRangeT.Open,
        _ => false,
    };

    /// <summary>Returns the current phase, which is the first one whose end date is in the future.</summary>
    static TimeRangeT GetPhase(params ReadOnlySpan<(string Until, TimeRangeT Phase)> phases)
    {
        if (!Logined.Instance.IsLogined)
            return TimeRangeT.Before;

        var now = DateTimeHelper.JstNow();
        // The dates must be passed from earliest to latest, because the first one still ahead
        // decides. If open_at has passed and close_at hasn't, the Before and Announce entries are
        // skipped and Open is returned. At exactly open_at the phase is already Open, since the
        // comparison is strict.
        foreach (var (until, phase) in phases)
        {
            if (now < ParseDate(until))
                return phase;
        }

        return TimeRangeT.End;
    }

    static DateTime ParseDate(string date) => DateTimeHelper.ConvertStringDate(date);
}
