using net;

namespace Velmira.Server;

/// <summary>
/// The points of bots in events. They depend only on the time, so the ranking at a given time is always the same, no
/// matter when it's requested.
/// </summary>
static class BotScores
{
    /// <summary>
    /// Typical number of likes a bot earns per play: a base amount plus an amount per rank. The weakest bots earn fewer
    /// than a beginner, so that beginners aren't last in their first cup.
    /// </summary>
    const int BaseLikes = 8_000, LikesPerRank = 1_000;

    /// <summary>
    /// From the second to the fourth season, bots above this rank get stronger in the cup. Otherwise, players with fully
    /// trained teams would win easily. The other bots stay as they are, for players who train less.
    /// </summary>
    const int MinChampionRank = 120, ChampionLikesPerRank = 700, MaxTrainingSeasons = 3;

    const int EventPiecesPerPlay = 15;

    /// <returns>
    /// The points of the best play, or of all plays in a gathering event. 0 if the bot hasn't played.
    /// </returns>
    public static int GetPoints(World world, Bot bot, EventRun run, long time)
    {
        BotProgress opening = BotProgress.At(world, bot, run.Opens);
        BotProgress current = BotProgress.At(world, bot, Math.Clamp(time, run.Opens, run.Closes));
        int plays = current.StagesPlayed - opening.StagesPlayed;
        int typicalLikes = BaseLikes + LikesPerRank * opening.Rank;
        if (run.Event.active_flag == EventKind.ScoreAttack)
            typicalLikes += GetChampionLikes(opening.Rank, run.Season);
        MasterEventGatherRanking? gathering = world.Master.List.masterEventGatherRanking.Find(row => row.event_id == run.Event.id);

        int points = 0;
        for (int play = 0; play < plays; play++)
        {
            // Make great plays rare, so that the ranking keeps changing until the end.
            double luckFactor = 0.5 + 1.5 * Math.Pow(GetRandomFactor(bot.user_id, run, play), 3);
            int likes = (int)(typicalLikes * luckFactor);

            if (run.Event.active_flag == EventKind.Gathering)
                points += GetGatheringPoints(gathering, likes);
            else
                points = Math.Max(points, likes);
        }

        return points;
    }

    /// <summary>Returns the additional likes per play that a bot earns after training for some seasons.</summary>
    static int GetChampionLikes(int rank, int season) =>
        Math.Max(0, rank - MinChampionRank) * ChampionLikesPerRank * Math.Clamp(season, 0, MaxTrainingSeasons);

    /// <summary>
    /// Returns the points for a play. Bots get as many items as a real player with the same number of likes.
    /// </summary>
    static int GetGatheringPoints(MasterEventGatherRanking? rules, int likes)
    {
        if (rules == null || likes < rules.first_like_point)
            return 0;
        int additionalItems = (likes - rules.first_like_point) / Math.Max(1, rules.repeat_like_point);
        int items = 1 + additionalItems;
        return items * rules.item1_point + EventPiecesPerPlay * rules.panel_point;
    }

    /// <summary>Returns a pseudorandom number from 0 to 1 that is always the same for the same play.</summary>
    static double GetRandomFactor(int player, EventRun run, int play)
    {
        // Hash the numbers, so that similar plays get unrelated results.
        uint hash = (uint)(player * 7919 + play * 104729 + run.Season * 1299709 + run.Event.display_order * 15485863);
        for (int i = 0; i < 3; i++)
        {
            hash ^= hash >> 16;
            hash *= 0x7feb352d;
            hash ^= hash >> 15;
        }

        return hash / (double)uint.MaxValue;
    }
}
