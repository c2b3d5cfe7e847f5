using net;

namespace Velmira.Server;

/// <summary>An event in a particular season.</summary>
/// <param name="Opens">In Unix seconds, like <paramref name="Closes"/>.</param>
readonly record struct EventRun(MasterEvent Event, int Season, long Opens, long Closes)
{
    /// <summary>
    /// Returns the event with its times in the given season, calculated from those of the current season in the tables.
    /// Events with fixed dates are the same in all seasons.
    /// </summary>
    public static EventRun Create(MasterData tables, MasterEvent gameEvent, int season)
    {
        if (tables.HasFixedDates(gameEvent.id))
            return new EventRun(gameEvent, 0, JapanTime.ParseSeconds(gameEvent.open_at), JapanTime.ParseSeconds(gameEvent.close_at));
        long secondsAgo = (tables.Season - season) * Calendar.SeasonLength * 86400L;
        return new EventRun(gameEvent, season, JapanTime.ParseSeconds(gameEvent.open_at) - secondsAgo, JapanTime.ParseSeconds(gameEvent.close_at) - secondsAgo);
    }
}
