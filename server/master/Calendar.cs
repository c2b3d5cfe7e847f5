namespace Velmira.Server;

/// <summary>
/// The tables as they hold at a time. Their events and bonuses are dated from the day this world began, and all of them
/// begin anew after thirty days.
/// </summary>
sealed class Calendar(string folder, int firstDay)
{
    /// <summary>From one season to the next.</summary>
    public const int Days = 30;

    MasterData? tables;

    public int FirstDay => firstDay;

    public MasterData At(long now)
    {
        // It also holds before the first day: this world may have begun while the clock was ahead.
        int season = (int)Math.Floor((JapanTime.Day(now) - firstDay) / (double)Days);
        return tables?.Season == season ? tables
            : tables = new MasterData(folder, JapanTime.Date(firstDay + season * Days), season);
    }
}
