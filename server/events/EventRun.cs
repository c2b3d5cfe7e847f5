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
    public static EventRun Of(MasterData tables, MasterEvent played, int season)
    {
        if (tables.HasFixedDates(played.id))
            return new EventRun(played, 0, JapanTime.Seconds(played.open_at), JapanTime.Seconds(played.close_at));
        long since = (tables.Season - season) * Calendar.Days * 86400L;
        return new EventRun(played, season, JapanTime.Seconds(played.open_at) - since, JapanTime.Seconds(played.close_at) - since);
    }
}
