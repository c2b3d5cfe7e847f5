using System.Globalization;

namespace Velmira.Server;

/// <summary>Converts dates and times. Days start at midnight in Japan, and the tables use Japanese time.</summary>
static class JapanTime
{
    public const long SecondsPerDay = 24 * 60 * 60;

    const string Format = "yyyy-MM-dd HH:mm:ss";

    /// <summary>1970 started on a Thursday, three days after a Monday.</summary>
    const int EpochWeekday = 3;

    static readonly TimeSpan Offset = TimeSpan.FromHours(9);

    /// <summary>Returns the number of days since 1970.</summary>
    public static int GetDayNumber(long unixSeconds) => (int)((unixSeconds + (long)Offset.TotalSeconds) / SecondsPerDay);

    /// <summary>Returns the start of a day in Unix seconds.</summary>
    public static long GetDayStart(int day) => day * SecondsPerDay - (long)Offset.TotalSeconds;

    public static DateTime GetDate(int day) => DateTime.UnixEpoch.AddDays(day);

    /// <summary>
    /// Whether a new day has started. Setting the clock back by one day doesn't start a new day. Setting it back
    /// further does, because the player would otherwise have to wait until the clock reaches the old date again.
    /// </summary>
    public static bool IsNewDay(int previous, int today) => today > previous || previous > today + 1;

    /// <summary>Returns a week number. Weeks start on Monday.</summary>
    public static int GetWeekNumber(int day) => (day + EpochWeekday) / 7;

    public static int GetMonthIndex(int day) => (GetDate(day).Year * 12) + GetDate(day).Month;

    /// <summary>Returns the day of the week, from 1 for Monday to 7 for Sunday.</summary>
    public static int GetWeekday(long unixSeconds) => (GetDayNumber(unixSeconds) + EpochWeekday) % 7 + 1;

    /// <summary>Converts a time from the tables to Unix seconds. Returns 0 if it's empty or invalid.</summary>
    public static long ParseUnixTime(string text)
    {
        DateTime time = ParseDate(text);
        // The default value is in the year 1.
        bool isValid = time.Year > 1;
        return isValid ? new DateTimeOffset(time, Offset).ToUnixTimeSeconds() : 0;
    }

    /// <summary>Parses a time from the tables. Returns the default value if it's empty or invalid.</summary>
    public static DateTime ParseDate(string text) =>
        DateTime.TryParseExact(text, Format, null, DateTimeStyles.None, out DateTime time) ? time : default;

    public static string FormatDate(DateTime time) => time.ToString(Format);

    /// <summary>Whether a time is between two dates from the tables. The end is exclusive.</summary>
    public static bool IsBetween(long time, string start, string end) => ParseUnixTime(start) <= time && time < ParseUnixTime(end);

    /// <summary>Whether something with an optional time limit is available.</summary>
    public static bool IsInPeriod(long now, string openAt, string closeAt) => Period.IsUnlimited(openAt, closeAt) || IsBetween(now, openAt, closeAt);
}
