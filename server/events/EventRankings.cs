using net;

namespace Velmira.Server;

/// <summary>Event rankings and the rewards for final ranks.</summary>
static class EventRankings
{
    const int TopEntries = 100;

    /// <summary>
    /// Number of entries to list above and below the player's own entry. Only a few are above it, so that it's visible
    /// without scrolling.
    /// </summary>
    const int EntriesBefore = 3, EntriesAfter = 10;

    public static ResponseEventScoreAttackEventRanking GetScoreAttackRanking(Player player, RequestEventScoreAttackEventRanking request)
    {
        MasterEvent gameEvent = Events.GetEvent(player, request.eventId);
        (List<ScoreAtackEventRankingInfo> ranking, ScoreAtackEventRankingInfo own) = GetCurrentRanking(player, gameEvent);
        EventRecord record = Events.GetOrAddRecord(player, gameEvent);
        record.LastSentRank = own.rank;

        return new ResponseEventScoreAttackEventRanking
        {
            userScoreAttackRank = own, scoreAttackRanks = [.. ranking.Take(TopEntries)], scoreAttackUserRanks = GetEntriesAround(ranking, own),
            totalScoreAttackPoint = record.Score,
        };
    }

    public static ResponseEventGatherRankingEventRanking GetGatheringRanking(Player player, RequestEventGatherRankingEventRanking request)
    {
        MasterEvent gameEvent = Events.GetEvent(player, request.eventId);
        (List<ScoreAtackEventRankingInfo> ranking, ScoreAtackEventRankingInfo own) = GetCurrentRanking(player, gameEvent);
        Events.GetOrAddRecord(player, gameEvent).LastSentRank = own.rank;

        return new ResponseEventGatherRankingEventRanking
        {
            userGatherRankingRank = own.AsGathering(),
            gatherRankingRanks = [.. ranking.Take(TopEntries).Select(entry => entry.AsGathering())],
            gatherRankingUserRanks = [.. GetEntriesAround(ranking, own).Select(entry => entry.AsGathering())],
            totalGatherPoints = [.. player.Master.List.masterEvent.Where(row => row.active_flag == EventKind.Gathering)
                .Select(row => new TotalGatherPointInfo { eventId = row.id, totalGatherPoint = GetTotalPoints(player, row) })],
        };
    }

    /// <summary>
    /// Puts the rewards for final ranks into the present box, including those of events that ended while the player was
    /// away.
    /// </summary>
    public static void GiveRewards(Player player)
    {
        foreach (SeasonState season in player.State.PastSeasons.Append(player.State.Season))
            foreach ((string id, EventRecord record) in season.Events)
            {
                if (player.Master.List.masterEvent.Find(row => row.id == id) is not { } gameEvent)
                    continue;

                EventRun run = EventRun.Create(player.Master, gameEvent, season.Number);
                bool hasEnded = player.World.Now >= run.Closes;
                if (!hasEnded)
                    ReopenIfRewardedTooEarly(record);
                else if (!record.IsRankFinal)
                    GiveReward(player, run, record);
            }
    }

    static void GiveReward(Player player, EventRun run, EventRecord record)
    {
        // Store the points, because a stage that was started before the end can still add some later.
        record.FinalPoints = GetRankingPoints(run.Event, record);
        record.IsRankFinal = true;

        List<ScoreAtackEventRankingInfo> ranking = GetRanking(player, run, record, run.Closes);
        int rank = ranking.Find(entry => entry.userId == player.UserId)?.rank ?? 0;
        GiveRankRewards(player, run, record, rank);
    }

    /// <summary>
    /// Reopens a ranking whose rewards were given too early because the clock was ahead, so that the player can still
    /// reach a better rank. Saves from older versions don't contain the rewarded rank, so their rankings stay closed.
    /// </summary>
    static void ReopenIfRewardedTooEarly(EventRecord record)
    {
        if (record.RewardedRank == null)
            return;
        record.IsRankFinal = false;
        record.FinalPoints = null;
    }

    /// <summary>
    /// Gives the rewards for a final rank, unless the player has already received these or better rewards.
    /// </summary>
    static void GiveRankRewards(Player player, EventRun run, EventRecord record, int rank)
    {
        int previousRank = record.RewardedRank ?? 0;
        bool hasImproved = previousRank == 0 || rank < previousRank;
        if (!hasImproved)
            return;

        record.RewardedRank = rank;
        ResponseMasterGetList tables = player.World.GetMaster(run.Season).List;
        if (tables.BandOf(run.Event.id, rank) is not { } band)
            return;

        // Several ranks can share the same rewards.
        bool hasReceivedRewards = previousRank != 0 && previousRank <= band.Last;
        if (hasReceivedRewards)
            return;

        string eventName = tables.GetEvent(run.Event.id).name;
        foreach (RewardSlot reward in band.Rewards.Where(reward => reward.IsUsed))
            player.AddPresent(reward, eventName, $"{rank}位のごほうびです！");
    }

    /// <summary>
    /// Returns the ranking and the player's own entry, which has rank 0 if the player isn't in the ranking yet.
    /// </summary>
    static (List<ScoreAtackEventRankingInfo> Ranking, ScoreAtackEventRankingInfo Own) GetCurrentRanking(Player player, MasterEvent gameEvent)
    {
        EventRecord record = Events.GetOrAddRecord(player, gameEvent);
        EventRun run = EventRun.Create(player.Master, gameEvent, player.Master.Season);
        List<ScoreAtackEventRankingInfo> ranking = GetRanking(player, run, record, player.World.Now);

        ScoreAtackEventRankingInfo own = ranking.Find(entry => entry.userId == player.UserId)
            ?? new ScoreAtackEventRankingInfo
            {
                userId = (int)player.UserId, name = player.Profile.name, eventId = gameEvent.id,
                highLikePointCard1Id = "", highLikePointCard2Id = "", highLikePointCard3Id = "",
            };

        return (ranking, own);
    }

    /// <summary>Returns the player and all bots that have points, best first.</summary>
    static List<ScoreAtackEventRankingInfo> GetRanking(Player player, EventRun run, EventRecord record, long time)
    {
        List<ScoreAtackEventRankingInfo> ranking = [];
        if (CreatePlayerEntry(player, run.Event, record) is { highLikePoint: > 0 } own)
            ranking.Add(own);
        ranking.AddRange(player.Master.Bots.Select(bot => CreateBotEntry(player, run, bot, time)).Where(entry => entry.highLikePoint > 0));

        // The sort is stable: with equal points, the player comes before the bots.
        ranking = [.. ranking.OrderByDescending(entry => entry.highLikePoint)];
        for (int i = 0; i < ranking.Count; i++)
            ranking[i].rank = i + 1;

        return ranking;
    }

    static ScoreAtackEventRankingInfo CreatePlayerEntry(Player player, MasterEvent gameEvent, EventRecord record)
    {
        var entry = new ScoreAtackEventRankingInfo
        {
            userId = (int)player.UserId, name = player.Profile.name, eventId = gameEvent.id, lastRank = record.LastSentRank,
            highLikePoint = GetRankingPoints(gameEvent, record),
            highLikePointUserRank = record.UserRank, highLikePointInitialLikePoint = record.InitialLikePoint,
        };
        SetTeam(entry, [.. record.Team.Select(card => (card.cardId, card.level))]);
        return entry;
    }

    static int GetRankingPoints(MasterEvent gameEvent, EventRecord record) =>
        record.FinalPoints ?? (gameEvent.active_flag == EventKind.Gathering ? record.Score : record.BestPlayLikes);

    static ScoreAtackEventRankingInfo CreateBotEntry(Player player, EventRun run, Bot bot, long time)
    {
        BotTeam team = player.Master.BotTeams[bot.user_id];
        var entry = new ScoreAtackEventRankingInfo
        {
            userId = bot.user_id, name = bot.name, eventId = run.Event.id, highLikePoint = BotScores.GetPoints(player.World, bot, run, time),
            highLikePointUserRank = BotProgress.At(player.World, bot, time).Rank,
        };
        SetTeam(entry, (bot.leader_card_id, team.leader_level), (team.second_card_id, team.second_level), (team.third_card_id, team.third_level));
        return entry;
    }

    static void SetTeam(ScoreAtackEventRankingInfo entry, params (string Id, int Level)[] cards)
    {
        // The player has no team until the first play.
        if (cards.Length < TeamRules.MemberCount)
            return;

        (entry.highLikePointCard1Id, entry.highLikePointCard1Level) = cards[0];
        (entry.highLikePointCard2Id, entry.highLikePointCard2Level) = cards[1];
        (entry.highLikePointCard3Id, entry.highLikePointCard3Level) = cards[2];
    }

    /// <summary>
    /// Returns the entries around the player's own, or the last ones if the player isn't in the ranking yet.
    /// </summary>
    static List<ScoreAtackEventRankingInfo> GetEntriesAround(List<ScoreAtackEventRankingInfo> ranking, ScoreAtackEventRankingInfo own)
    {
        int centerIndex = own.rank == 0 ? ranking.Count - EntriesAfter : own.rank - 1;
        int firstIndex = Math.Max(0, centerIndex - EntriesBefore);
        return [.. ranking.Skip(firstIndex).Take(EntriesBefore + 1 + EntriesAfter)];
    }

    static int GetTotalPoints(Player player, MasterEvent gameEvent)
    {
        EventRun run = EventRun.Create(player.Master, gameEvent, player.Master.Season);
        return Events.GetOrAddRecord(player, gameEvent).Score
            + player.Master.Bots.Sum(bot => BotScores.GetPoints(player.World, bot, run, player.World.Now));
    }
}
