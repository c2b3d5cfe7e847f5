using net;

namespace Velmira.Server;

/// <summary>Event rankings and the rewards for the final positions.</summary>
static class EventRankings
{
    const int TopEntries = 100;

    /// <summary>Number of entries before and after the player's own, which must be visible without scrolling.</summary>
    const int EntriesBefore = 3, EntriesAfter = 10;

    public static ResponseEventScoreAttackEventRanking ScoreAttack(Player player, RequestEventScoreAttackEventRanking request)
    {
        MasterEvent played = Events.GetEvent(player, request.eventId);
        List<ScoreAtackEventRankingInfo> lines = Now(player, played, out ScoreAtackEventRankingInfo own);
        return new ResponseEventScoreAttackEventRanking
        {
            userScoreAttackRank = own, scoreAttackRanks = [.. lines.Take(TopEntries)], scoreAttackUserRanks = Around(lines, own),
            totalScoreAttackPoint = Events.GetRecord(player, played).Score,
        };
    }

    public static ResponseEventGatherRankingEventRanking Gathering(Player player, RequestEventGatherRankingEventRanking request)
    {
        MasterEvent played = Events.GetEvent(player, request.eventId);
        List<ScoreAtackEventRankingInfo> lines = Now(player, played, out ScoreAtackEventRankingInfo own);
        return new ResponseEventGatherRankingEventRanking
        {
            userGatherRankingRank = own.AsGathering(),
            gatherRankingRanks = [.. lines.Take(TopEntries).Select(line => line.AsGathering())],
            gatherRankingUserRanks = [.. Around(lines, own).Select(line => line.AsGathering())],
            totalGatherPoints = [.. player.Master.List.masterEvent.Where(row => row.active_flag == EventKind.Gathering)
                .Select(row => new TotalGatherPointInfo { eventId = row.id, totalGatherPoint = GetTotalPoints(player, row) })],
        };
    }

    /// <summary>
    /// Puts the rewards for final positions into the present box, including those of events that ended while the player was
    /// away.
    /// </summary>
    public static void PayRewards(Player player)
    {
        foreach (SeasonState season in player.State.PastSeasons.Append(player.State.Season))
            foreach ((string id, EventRecord record) in season.Events)
                if (player.Master.List.masterEvent.Find(row => row.id == id) is { } played)
                    PayReward(player, EventRun.Of(player.Master, played, season.Number), record);
    }

    static void PayReward(Player player, EventRun run, EventRecord record)
    {
        bool isOver = player.World.Now >= run.Closes;
        // The rewards were given too early because the clock was ahead, so open the ranking again. Saves from older versions
        // don't contain the rewarded position, so their rankings stay closed.
        if (!isOver && record.PaidPlace != null)
            (record.PlacePaid, record.PaidPoints) = (false, null);
        if (!isOver || record.PlacePaid)
            return;
        record.PlacePaid = true;
        record.PaidPoints = GetRankingPoints(run.Event, record);
        int place = Places(player, run, record, run.Closes).Find(line => line.userId == player.UserId)?.rank ?? 0, before = record.PaidPlace ?? 0;
        if (before != 0 && before <= place)
            return;
        record.PaidPlace = place;
        if (player.Master.List.BandOf(run.Event.id, place) is { } band && (before == 0 || before > band.Last))
            foreach (RewardSlot reward in band.Rewards.Where(reward => reward.Type != 0 && reward.Id != ""))
                player.AddPresent(reward, run.Event.name, $"{place}位のごほうびです！");
    }

    static List<ScoreAtackEventRankingInfo> Now(Player player, MasterEvent played, out ScoreAtackEventRankingInfo own)
    {
        EventRecord record = Events.GetRecord(player, played);
        List<ScoreAtackEventRankingInfo> lines = Places(player, EventRun.Of(player.Master, played, player.Master.Season), record, player.World.Now);
        own = lines.Find(line => line.userId == player.UserId)
            ?? new ScoreAtackEventRankingInfo
            {
                userId = (int)player.UserId, name = player.Profile.name, eventId = played.id,
                highLikePointCard1Id = "", highLikePointCard2Id = "", highLikePointCard3Id = "",
            };
        record.ToldRank = own.rank;
        return lines;
    }

    /// <summary>Returns the player and all bots that have points, best first.</summary>
    static List<ScoreAtackEventRankingInfo> Places(Player player, EventRun run, EventRecord record, long time)
    {
        List<ScoreAtackEventRankingInfo> lines = [];
        if (Own(player, run.Event, record) is { highLikePoint: > 0 } own)
            lines.Add(own);
        lines.AddRange(player.Master.Bots.Select(other => Line(player, run, other, time)).Where(line => line.highLikePoint > 0));
        // The sort is stable: with equal points, the player comes before the bots.
        lines = [.. lines.OrderByDescending(line => line.highLikePoint)];
        for (int i = 0; i < lines.Count; i++)
            lines[i].rank = i + 1;
        return lines;
    }

    static ScoreAtackEventRankingInfo Own(Player player, MasterEvent played, EventRecord record)
    {
        var line = new ScoreAtackEventRankingInfo
        {
            userId = (int)player.UserId, name = player.Profile.name, eventId = played.id, lastRank = record.ToldRank,
            highLikePoint = GetRankingPoints(played, record),
            highLikePointUserRank = record.UserRank, highLikePointInitialLikePoint = record.InitialLikePoint,
        };
        SetTeam(line, [.. record.Team.Select(card => (card.cardId, card.level))]);
        return line;
    }

    static int GetRankingPoints(MasterEvent played, EventRecord record) =>
        record.PaidPoints ?? (played.active_flag == EventKind.Gathering ? record.Score : record.BestPlay);

    static ScoreAtackEventRankingInfo Line(Player player, EventRun run, Bot other, long time)
    {
        BotTeam team = player.Master.BotTeams[other.user_id];
        var line = new ScoreAtackEventRankingInfo
        {
            userId = other.user_id, name = other.name, eventId = run.Event.id, highLikePoint = BotScores.At(player.World, other, run, time),
            highLikePointUserRank = BotProgress.At(player.World, other, time).Rank,
        };
        SetTeam(line, (other.leader_card_id, team.leader_level), (team.second_card_id, team.second_level), (team.third_card_id, team.third_level));
        return line;
    }

    static void SetTeam(ScoreAtackEventRankingInfo line, params (string Id, int Level)[] cards)
    {
        if (cards.Length < 3)
            return;
        (line.highLikePointCard1Id, line.highLikePointCard1Level) = cards[0];
        (line.highLikePointCard2Id, line.highLikePointCard2Level) = cards[1];
        (line.highLikePointCard3Id, line.highLikePointCard3Level) = cards[2];
    }

    /// <summary>Returns the entries around the player's own, or the last ones if the player isn't in the ranking yet.</summary>
    static List<ScoreAtackEventRankingInfo> Around(List<ScoreAtackEventRankingInfo> lines, ScoreAtackEventRankingInfo own)
    {
        int from = Math.Max(0, (own.rank == 0 ? lines.Count - EntriesAfter : own.rank - 1) - EntriesBefore);
        return [.. lines.Skip(from).Take(EntriesBefore + 1 + EntriesAfter)];
    }

    static int GetTotalPoints(Player player, MasterEvent played)
    {
        EventRun run = EventRun.Of(player.Master, played, player.Master.Season);
        return Events.GetRecord(player, played).Score
            + player.Master.Bots.Sum(other => BotScores.At(player.World, other, run, player.World.Now));
    }
}
