namespace Velmira.Server;

/// <summary>
/// Provides the tables for a given time. Most events and bonuses have dates relative to the day on which the server was
/// first started, and repeat every 30 days. Each repetition is a season.
/// </summary>
sealed class Calendar(string folder, int firstDay)
{
    public const int DaysPerSeason = 30;

    MasterData? tables;

    public int FirstDay => firstDay;

    public MasterData GetTables(long now)
    {
        // Round down. The difference is negative if the clock was ahead when the server was first started.
        int season = (int)Math.Floor((JapanTime.GetDayNumber(now) - firstDay) / (double)DaysPerSeason);
        if (tables?.Season != season)
            tables = ReadTables(season);
        return tables;
    }

    /// <summary>Reads the tables of any season, for example to give the rewards of a past one.</summary>
    public MasterData ReadTables(int season) => new(folder, JapanTime.GetDate(firstDay + season * DaysPerSeason), season);
}
