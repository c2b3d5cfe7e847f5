/*
 * Turns the opening, closing and announcement times in the master data into one timeline on the
 * console. Print collects the changes of all tables through GetChanges, sorts them by time and
 * numbers the days from start. GetChanges moves earlier times up to start, so no change comes
 * before day 1.
 */
using net;
using Velmira.Server;

namespace Velmira.Bench;

/// <summary>Prints what is announced, opens and closes on each day.</summary>
static class DayCalendar
{
    /// <param name="start">The start of the first day, in Unix seconds.</param>
    internal static void Print(MasterData tables, long start, int days)
    {
        ResponseMasterGetList list = tables.List;
        IEnumerable<(long Time, string Text)> changes =
        [
            .. list.masterEvent.SelectMany(row => GetChanges(start, "event", row.name, row.open_at, row.close_at, row.announce_at)),
            .. list.masterVote.SelectMany(row => GetChanges(start, "vote", row.name, row.open_at, row.close_at, row.announce_at)),
            .. list.masterGacha.DistinctBy(static row => row.group_id)
                .SelectMany(row => GetChanges(start, "gacha", row.name, row.open_at, row.close_at)),
            .. list.masterLoginBonus.SelectMany(row => GetChanges(start, "login bonus", row.title, row.open_at, row.close_at)),
            .. tables.News.SelectMany(row => GetChanges(start, "news", row.title, row.open_at, row.close_at)),
        ];

        Console.WriteLine("day  time   change     what");
        foreach ((long time, string text) in changes.OrderBy(static change => change.Time))
        {
            // Counted from start, not from midnight: 90000 seconds after start is printed as day
            // 2, 01:00. Changes after the last requested day are dropped here.
            TimeSpan elapsed = TimeSpan.FromSeconds(time - start);
            if (elapsed.Days < days)
                Console.WriteLine($"{elapsed.Days + 1,3}  {elapsed:hh\\:mm}  {text}");
        }
    }

    /// <summary>Returns the changes from the first day on. What has opened before is listed as opening on the first day.</summary>
    static IEnumerable<(long Time, string Text)> GetChanges(
        long start, string kind, string name, string openAt, string closeAt = "", string announceAt = "")
    {
        long announceTime = JapanTime.ParseUnixTime(announceAt);
        long openTime = JapanTime.ParseUnixTime(openAt);
        long closeTime = JapanTime.ParseUnixTime(closeAt);
        string what = $"{kind,-11}  {name.Replace("\n", "")}";

        // A close time of zero means that the row has no end, so it only opens.
        bool hasEnd = closeTime != 0;
        if (hasEnd && closeTime <= start)
            yield break;

        // With start 1000, announcement 900 and opening 1500, this gives an announcement at 1000
        // and an opening at 1500. Something already open gets no announcement.
        if (announceTime != 0 && openTime > start)
            yield return (Math.Max(start, announceTime), $"announced  {what}");
        yield return (Math.Max(start, openTime), $"opens      {what}");
        if (hasEnd)
            yield return (closeTime, $"closes     {what}");
    }
}
