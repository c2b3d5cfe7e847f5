using net;

namespace Velmira.Server;

/// <summary>An event in a particular season.</summary>
/// <param name="Opens">In Unix seconds, like <paramref name="Closes"/>.</param>
readonly record struct EventRun(MasterEvent Event, int Season, long Opens, long Closes)
{
    /// <summary>
    /// Returns the event with its times in the given season, calculated from the current season's times in the tables.
    /// Events with fixed dates are the same in all seasons.
    /// </summary>
    public static EventRun Create(MasterData tables, MasterEvent gameEvent, int season)
    {
        long opens = JapanTime.ParseUnixTime(gameEvent.open_at);
        long closes = JapanTime.ParseUnixTime(gameEvent.close_at);
        if (tables.HasFixedDates(gameEvent.id))
            return new EventRun(gameEvent, Season: 0, opens, closes);

        int daysAgo = (tables.Season - season) * Calendar.DaysPerSeason;
        long secondsAgo = daysAgo * JapanTime.SecondsPerDay;
        return new EventRun(gameEvent, season, opens - secondsAgo, closes - secondsAgo);
    }
}
