using System.Globalization;

namespace Velmira.Server;

/// <summary>Days begin, and the tables tell their times, in Japan.</summary>
static class JapanTime
{
    const string Format = "yyyy-MM-dd HH:mm:ss";

    static readonly TimeSpan Offset = TimeSpan.FromHours(9);

    /// <summary>A number that grows by one at midnight.</summary>
    public static int GetDay(long unixSeconds) => (int)((unixSeconds + (long)Offset.TotalSeconds) / 86400);

    /// <summary>Unix seconds of such a day's midnight.</summary>
    public static long Start(int day) => day * 86400L - (long)Offset.TotalSeconds;

    /// <summary>The date on which such a day begins.</summary>
    public static DateTime Date(int day) => DateTime.UnixEpoch.AddDays(day);

    /// <summary>
    /// Whether a day that was entered before is over. A clock that ran ahead by a day and was put right brings none anew;
    /// one that was far off must not hold the days up.
    /// </summary>
    public static bool IsNewDay(int previous, int today) => today > previous || previous > today + 1;

    /// <summary>Weeks begin on Monday.</summary>
    public static int GetWeek(int day) => (day + 3) / 7;

    public static int GetMonth(int day) => (Date(day).Year * 12) + Date(day).Month;

    /// <summary>Monday 1 to Sunday 7.</summary>
    public static int GetWeekday(long unixSeconds) => (GetDay(unixSeconds) + 3) % 7 + 1;

    /// <summary>Unix seconds of a table's time; 0 when it is empty or no time.</summary>
    public static long Seconds(string text) => Date(text) is { Year: > 1 } time ? new DateTimeOffset(time, Offset).ToUnixTimeSeconds() : 0;

    /// <summary>A table's time; the year 1 when it is empty or no time.</summary>
    public static DateTime Date(string text) =>
        DateTime.TryParseExact(text, Format, null, DateTimeStyles.None, out DateTime time) ? time : default;

    public static string Text(DateTime time) => time.ToString(Format);

    /// <summary>Whether now lies in a window that is always open where a bound is empty.</summary>
    public static bool IsInWindow(long now, string open, string close) =>
        (open == "" || Seconds(open) <= now) && (close == "" || now < Seconds(close));
}
