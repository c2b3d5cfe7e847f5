namespace Velmira.Server;

/// <summary>
/// How far a player of the tables has come at a time. It follows from the clock alone: nothing is stored, and every
/// request and every ranking tells the same.
/// </summary>
/// <param name="LastVisit">Unix seconds.</param>
/// <param name="StagesPlayed">Stages played since this world began, below 0 before it. The difference of two times tells what was played between them.</param>
readonly record struct BotProgress(int Rank, long LastVisit, int StagesPlayed)
{
    const int MinVisitInterval = 80 * 60, VisitIntervals = 8, ExpPerStage = 25;

    public static BotProgress At(World world, Bot bot, long time)
    {
        // Each comes by in a rhythm of an own length, from an hour and a half to eleven, and plays one stage.
        long interval = MinVisitInterval * (1 + bot.user_id * 7 % VisitIntervals), offset = bot.user_id * 1009 % interval;
        long visits = (time + offset) / interval, visitsBefore = (JapanTime.Start(world.FirstDay) + offset) / interval;
        int stages = (int)(visits - visitsBefore);
        return new BotProgress(GetRank(world.Master, bot.rank, stages * ExpPerStage), visits * interval - offset, stages);
    }

    static int GetRank(MasterData tables, int rank, int exp)
    {
        while (tables.UserRank(rank + 1) is { } next && exp >= next.exp)
        {
            exp -= next.exp;
            rank++;
        }
        return rank;
    }
}
