using System.Globalization;
using Velmira;

namespace kxpackage;

/// <summary>The game's clock. It uses Japan time and is synchronized with the server.</summary>
public static class DateTimeHelper
{
    public const int JstOffsetHour = 9;
    public const int JstOffsetSecond = JstOffsetHour * 3600;

    /// <summary>The Unix epoch in Japan time.</summary>
    public static readonly DateTime epochTime = new(1970, 1, 1, JstOffsetHour, 0, 0);

    /// <summary>
    /// Largest Unix time in either direction. Servers send larger numbers for "never", but a DateTime can't represent
    /// them.
    /// </summary>
    const long MaxUnixTime = 62_000_000_000;

    /// <summary>Difference between the server's clock and the device's, in seconds.</summary>
    static long timeOffset;

    public static DateTime JstNow() => JstRealDate().AddSeconds(timeOffset);

    /// <summary>Japan time according to the device's clock.</summary>
    public static DateTime JstRealDate() => DateTime.SpecifyKind(Clock.UtcNow.AddHours(JstOffsetHour), DateTimeKind.Unspecified);

    public static void RegisterServerTime(long time) => timeOffset = ToWholeSeconds(FromUnixtime(time) - JstRealDate());

    public static DateTime FromUnixtime(long time) => epochTime.AddSeconds(Math.Clamp(time, -MaxUnixTime, MaxUnixTime));

    public static long GetUnixtime(this DateTime self) => ToWholeSeconds(self - epochTime);

    public static DateTime FloorDate(this DateTime dt) => dt.Date;

    /// <summary>Today's date in Japan, in the format used by the preferences.</summary>
    public static string Today => JstNow().Date.ToString();

    /// <summary>
    /// Whether the time is in the range from <paramref name="startAt"/> (inclusive) to <paramref name="endAt"/>
    /// (exclusive). Null means no limit.
    /// </summary>
    public static bool IsInRange(this DateTime self, DateTime? startAt, DateTime? endAt) =>
        (startAt == null || startAt <= self) && (endAt == null || self < endAt);

    /// <summary>Whether the time is between two dates from the master data (both inclusive).</summary>
    public static bool IsWithin(long unixtime, string openAt, string closeAt) =>
        ConvertStringDateToUnixtime(openAt) <= unixtime && unixtime <= ConvertStringDateToUnixtime(closeAt);

    /// <summary>
    /// Whether the current time is in the period from <paramref name="openAt"/> (inclusive) to
    /// <paramref name="closeAt"/> (exclusive). Always true for unlimited periods.
    /// </summary>
    public static bool IsOpenNow(string? openAt, string? closeAt) =>
        Period.IsUnlimited(openAt, closeAt) || JstNow().IsInRange(ConvertStringDate(openAt!), ConvertStringDate(closeAt!));

    public static bool IsSameDate(this DateTime self, DateTime cmp) => self.FloorDate() == cmp.FloorDate();

    public static bool IsSameDate(this DateTime self, long cmpUnixtime) => self.IsSameDate(FromUnixtime(cmpUnixtime));

    /// <summary>Returns the time that has passed since the given Unix time.</summary>
    public static TimeSpan GetDiffTime(long unixTime) => JstNow() - FromUnixtime(unixTime);

    /// <summary>Parses a date from the master data, such as "2018-04-01 15:00:00".</summary>
    public static DateTime ConvertStringDate(string date)
    {
        if (TryParse(date, out var time))
            return time;
        Log.Line($"ConvertStringDate({date}) Err!");
        return epochTime;
    }

    public static long ConvertStringDateToUnixtime(string date)
    {
        if (TryParse(date, out var time))
            return time.GetUnixtime();
        Log.Line($"ConvertStringDateToUnixtime({date}) Err!");
        return 0;
    }

    static bool TryParse(string date, out DateTime time) =>
        DateTime.TryParseExact(date, "yyyy-MM-dd HH:mm:ss", null, DateTimeStyles.None, out time);

    static long ToWholeSeconds(TimeSpan span) => span.Ticks / TimeSpan.TicksPerSecond;
}
