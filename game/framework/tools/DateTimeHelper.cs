using System.Globalization;

namespace kxpackage;

/// <summary>The game's clock: Japan wall time, corrected by the time that the server tells.</summary>
public static class DateTimeHelper
{
    public const int JstOffsetHour = 9;
    public const int JstOffsetSecond = JstOffsetHour * 3600;

    /// <summary>Unix time 0 as Japan wall time.</summary>
    public static readonly DateTime epochTime = new(1970, 1, 1, JstOffsetHour, 0, 0);

    /// <summary>In seconds, from 1970 on either way. Servers tell "never" with the largest number; the calendar ends before.</summary>
    const long MaxUnixTime = 62_000_000_000;

    /// <summary>Seconds from the device's clock to the server's.</summary>
    static long timeOffset;

    public static DateTime JstNow() => JstRealDate().AddSeconds(timeOffset);

    /// <summary>By the device's clock alone.</summary>
    public static DateTime JstRealDate() => DateTime.SpecifyKind(Clock.UtcNow.AddHours(JstOffsetHour), DateTimeKind.Unspecified);

    public static void RegisterServerTime(long time) => timeOffset = ToWholeSeconds(FromUnixtime(time) - JstRealDate());

    public static DateTime FromUnixtime(long time) => epochTime.AddSeconds(Math.Clamp(time, -MaxUnixTime, MaxUnixTime));

    public static long GetUnixtime(this DateTime self) => ToWholeSeconds(self - epochTime);

    public static DateTime FloorDate(this DateTime dt) => dt.Date;

    /// <summary>Japan's date, as the preferences keep what belongs to a single day.</summary>
    public static string Today => JstNow().Date.ToString();

    /// <summary>From <paramref name="startAt"/> up to, not including, <paramref name="endAt"/>; a missing bound is open.</summary>
    public static bool IsInRange(this DateTime self, DateTime? startAt, DateTime? endAt) =>
        (startAt == null || startAt <= self) && (endAt == null || self < endAt);

    /// <summary>From one date of the master data to another, the last second included.</summary>
    public static bool IsWithin(long unixtime, string openAt, string closeAt) =>
        ConvertStringDateToUnixtime(openAt) <= unixtime && unixtime <= ConvertStringDateToUnixtime(closeAt);

    public static bool IsSameDate(this DateTime self, DateTime cmp) => self.FloorDate() == cmp.FloorDate();

    public static bool IsSameDate(this DateTime self, long cmpUnixtime) => self.IsSameDate(FromUnixtime(cmpUnixtime));

    /// <summary>From that time until now.</summary>
    public static TimeSpan GetDiffTime(long unixTime) => JstNow() - FromUnixtime(unixTime);

    /// <summary>Reads the dates of the master data, such as "2018-04-01 15:00:00".</summary>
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
