namespace Velmira.Server;

/// <summary>
/// A bot's progress at a point in time. It's calculated from the time alone, so it doesn't need to be stored.
/// </summary>
/// <param name="LastVisit">When the bot last played, in Unix seconds.</param>
/// <param name="StagesPlayed">
/// Number of stages played since the server's first day. Negative for times before that day.
/// </param>
readonly record struct BotProgress(int Rank, long LastVisit, int StagesPlayed)
{
    const int MinVisitInterval = 80 * 60, VisitIntervalCount = 8, ExpPerStage = 25;

    public static BotProgress At(World world, Bot bot, long time)
    {
        // A bot plays one stage per visit. The interval between visits is fixed, from 80 minutes to almost 11 hours.
        int interval = MinVisitInterval * (1 + bot.GetStableRandomNumber(seed: 7, VisitIntervalCount));
        int offset = bot.GetStableRandomNumber(seed: 1009, interval);
        long visitsSince1970 = (time + offset) / interval;
        long visitsBeforeFirstDay = (JapanTime.GetDayStart(world.FirstDay) + offset) / interval;
        int stages = (int)(visitsSince1970 - visitsBeforeFirstDay);
        int rank = GetRank(world.Master, bot.rank, stages * ExpPerStage);
        return new BotProgress(rank, LastVisit: visitsSince1970 * interval - offset, stages);
    }

    static int GetRank(MasterData tables, int rank, int exp)
    {
        while (tables.FindUserRank(rank + 1) is { } next && exp >= next.exp)
        {
            exp -= next.exp;
            rank++;
        }

        return rank;
    }
}
