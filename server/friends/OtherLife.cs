namespace Velmira.Server;

/// <summary>
/// How far a player of the tables has come at a time. It follows from the clock alone: nothing is stored, and every
/// request and every ranking tells the same.
/// </summary>
/// <param name="LastVisit">Unix seconds.</param>
/// <param name="Stages">Stages played since this world began, below 0 before it. The difference of two times tells what was played between them.</param>
readonly record struct OtherLife(int Rank, long LastVisit, int Stages)
{
    const int ShortestRhythm = 80 * 60, Rhythms = 8, ExpPerStage = 25;

    public static OtherLife At(World world, Bot other, long time)
    {
        // Each comes by in a rhythm of an own length, from an hour and a half to eleven, and plays one stage.
        long rhythm = ShortestRhythm * (1 + other.user_id * 7 % Rhythms), shift = other.user_id * 1009 % rhythm;
        long visits = (time + shift) / rhythm, before = (JapanTime.Start(world.FirstDay) + shift) / rhythm;
        int stages = (int)(visits - before);
        return new OtherLife(RankAfter(world.Master, other.rank, stages * ExpPerStage), visits * rhythm - shift, stages);
    }

    static int RankAfter(MasterData tables, int rank, int exp)
    {
        while (tables.UserRank(rank + 1) is { } next && exp >= next.exp)
        {
            exp -= next.exp;
            rank++;
        }
        return rank;
    }
}
