using net;

namespace Velmira.Server;

/// <summary>An event in one season of the calendar.</summary>
/// <param name="Opens">Unix seconds, as <paramref name="Closes"/>.</param>
readonly record struct EventRun(MasterEvent Event, int Season, long Opens, long Closes)
{
    /// <summary>The tables tell the times of the season that runs. An event with dates of its own belongs to none.</summary>
    public static EventRun Of(MasterData tables, MasterEvent played, int season)
    {
        if (tables.IsDated(played.id))
            return new EventRun(played, 0, JapanTime.Seconds(played.open_at), JapanTime.Seconds(played.close_at));
        long since = (tables.Season - season) * Calendar.Days * 86400L;
        return new EventRun(played, season, JapanTime.Seconds(played.open_at) - since, JapanTime.Seconds(played.close_at) - since);
    }
}
