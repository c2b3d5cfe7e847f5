using System.Globalization;
using net;

namespace Velmira.Server;

/// <summary>The player's scores in events.</summary>
static class Events
{
    /// <summary>
    /// Adds the points for a cleared stage to the event's score. Puts the rewards for newly reached scores into the
    /// present box.
    /// </summary>
    public static void AddStageResult(Player player, MasterStage stage, Play play, RequestStoryPuzzleResult request)
    {
        if (Find(player, stage.event_id) is not { } gameEvent)
            return;
        if (GetSeason(player, gameEvent, play) is not { } season)
            return;

        EventRecord record = GetOrAddRecord(player, gameEvent, season);
        bool isGathering = gameEvent.active_flag == EventKind.Gathering;
        if (isGathering)
            AddGatheredItems(player, stage, record, request);

        int addedOrnaments = 0;
        if (gameEvent.active_flag == EventKind.Ornaments)
            addedOrnaments = OrnamentBoards.AddOrnaments(player, record.Board!, request.collectionEventItems);

        int previousScore = record.Score;
        double points = gameEvent.active_flag switch
        {
            EventKind.Ranking => request.likePoint,
            EventKind.ScoreAttack => GetAttackPoints(player, stage, play, request),
            EventKind.Ornaments => addedOrnaments,
            EventKind.Gathering => GetGatheringPoints(player, stage, play, request),
            _ => stage.event_point,
        };
        record.Score = (int)Math.Min(int.MaxValue, previousScore + Math.Max(0, points));

        bool isBestPlay = request.likePoint > record.BestPlayLikes;
        // The ranking of a gathering event is based on the total score, so every play changes it.
        bool changesRanking = isBestPlay || isGathering;
        if (changesRanking && !record.IsRankFinal)
            UpdateRankingEntry(player, record, play, request);

        GivePointRewards(player, gameEvent, season, previousScore, record.Score);
    }

    static void UpdateRankingEntry(Player player, EventRecord record, Play play, RequestStoryPuzzleResult request)
    {
        record.BestPlayLikes = Math.Max(record.BestPlayLikes, request.likePoint);
        record.InitialLikePoint = request.initialLikePoint;
        record.UserRank = player.Resource.rank;
        record.Team = play.Team;
    }

    static void GivePointRewards(Player player, MasterEvent gameEvent, SeasonState season, int previousScore, int score)
    {
        ResponseMasterGetList tables = player.World.GetMaster(season.Number).List;
        string eventName = tables.GetEvent(gameEvent.id).name;
        foreach (PointReward reward in tables.PointRewards(gameEvent.id).Where(reward => previousScore < reward.Point && reward.Point <= score))
        {
            player.AddPresent(reward.Item, eventName, reward.Message);
            Titles.Award(player, reward.TitleId);
        }
    }

    /// <summary>Returns the season that a play counts toward, or null if that season is no longer stored.</summary>
    static SeasonState? GetSeason(Player player, MasterEvent gameEvent, Play play)
    {
        if (player.Master.HasFixedDates(gameEvent.id))
            return player.State.Season;
        return player.State.PastSeasons.Append(player.State.Season).FirstOrDefault(season => season.Number == play.Season);
    }

    /// <summary>Adds the player's current results in the stage's event to the response.</summary>
    public static void AddResults(Player player, MasterStage stage, ResponseStoryPuzzleResult response)
    {
        if (Find(player, stage.event_id) is not { } gameEvent)
            return;

        EventRecord record = GetOrAddRecord(player, gameEvent);
        response.eventScore = GetScore(player, gameEvent);
        response.userCollection = record.Board ?? response.userCollection;
        response.userGatherRanking = GetGatheringInfo(player, gameEvent);
        response.totalScoreAttackPoint = gameEvent.active_flag == EventKind.ScoreAttack ? record.Score : 0;
    }

    /// <summary>
    /// Returns the player's score in every event, even if it's 0: the game only shows events that are in this list.
    /// </summary>
    public static List<EventScoreInfo> GetScores(Player player) =>
        [.. player.Master.List.masterEvent.Select(gameEvent => GetScore(player, gameEvent))];

    public static ResponseEventGatherRankingEventStatus GetGatheringStatus(Player player, RequestEventGatherRankingEventStatus request) =>
        new() { userGatherRanking = GetGatheringInfo(player, GetEvent(player, request.eventId)) };

    public static ResponseEventCollectionEventStatus GetOrnamentStatus(Player player, RequestEventCollectionEventStatus request) =>
        new() { userCollection = GetOrAddRecord(player, GetEvent(player, request.eventId)).Board ?? OrnamentBoards.Empty };

    public static MasterEvent GetEvent(Player player, string? id) =>
        Find(player, id) ?? throw new RequestException(vosk.SystemErrorCode.REQUEST_PARAMETER);

    public static EventRecord GetOrAddRecord(Player player, MasterEvent gameEvent) => GetOrAddRecord(player, gameEvent, player.State.Season);

    static EventRecord GetOrAddRecord(Player player, MasterEvent gameEvent, SeasonState season)
    {
        Dictionary<string, EventRecord> records = season.Events;
        if (!records.TryGetValue(gameEvent.id, out EventRecord? record))
        {
            record = new EventRecord();
            records[gameEvent.id] = record;
        }

        record.Board = OrnamentBoards.UpdateBoard(player, gameEvent, record.Board);
        return record;
    }

    static MasterEvent? Find(Player player, string? id) => player.Master.List.masterEvent.Find(row => row.id == id);

    static EventScoreInfo GetScore(Player player, MasterEvent gameEvent) =>
        new() { eventId = gameEvent.id, score = player.State.Season.Events.GetValueOrDefault(gameEvent.id)?.Score ?? 0 };

    /// <summary>
    /// Returns the points for a play in a score attack. Special cards and bonus points count only in some of these
    /// events.
    /// </summary>
    static double GetAttackPoints(Player player, MasterStage stage, Play play, RequestStoryPuzzleResult request)
    {
        MasterEventScoreAttack? rules = player.Master.List.masterEventScoreAttack.Find(row => row.event_id == stage.event_id);
        double ratio = double.TryParse(rules?.score_attack_point_ratio, NumberStyles.Float, null, out double parsedRatio) ? parsedRatio : 1;
        double points = ratio * request.likePoint;
        if (rules?.event_type != ScoreAttackType.WithItems)
            return points;
        return points * GetSpecialCardPercent(player, stage, play) / 100 + request.gatherRankingEventBonusPoint;
    }

    static int GetSpecialCardPercent(Player player, MasterStage stage, Play play) =>
        SpecialCards.GetBonusPercent(player, stage, play.Team, row => row.event_effect_ratio);

    /// <summary>
    /// Returns the ids of the items that drop in a stage. Empty if its event isn't a gathering event.
    /// </summary>
    public static List<string> GetItemIds(Player player, MasterStage stage) =>
        [.. (GetGatheringRules(player, stage)?.Items() ?? []).Select(item => item.Id).Where(id => id != "")];

    static MasterEventGatherRanking? GetGatheringRules(Player player, MasterStage stage) =>
        player.Master.List.masterEventGatherRanking.Find(row => row.event_id == stage.event_id);

    /// <summary>Gives the player the items that dropped in the stage.</summary>
    static void AddGatheredItems(Player player, MasterStage stage, EventRecord record, RequestStoryPuzzleResult request)
    {
        if (GetGatheringRules(player, stage) is not { } rules)
            return;

        (string Id, int Point)[] items = rules.Items();
        for (int i = 0; i < items.Length; i++)
        {
            int count = GetGatheredCount(request, items[i].Id);
            if (count == 0)
                continue;

            record.ItemCounts[i] += count;
            player.AddItem(items[i].Id, count);
        }
    }

    /// <summary>
    /// Returns the points for gathered items and erased event pieces, multiplied by the bonuses of the stage and of
    /// special cards, plus bonus points.
    /// </summary>
    static long GetGatheringPoints(Player player, MasterStage stage, Play play, RequestStoryPuzzleResult request)
    {
        if (GetGatheringRules(player, stage) is not { } rules)
            return 0;

        long piecePoints = (long)request.gatherRankingEventPanelCount * rules.panel_point;
        long itemPoints = rules.Items().Sum(item => (long)GetGatheredCount(request, item.Id) * item.Point);
        int stagePercent = Math.Max(100, stage.gather_point_effect_ratio);
        long points = (piecePoints + itemPoints) * stagePercent / 100;
        return points * GetSpecialCardPercent(player, stage, play) / 100 + request.gatherRankingEventBonusPoint;
    }

    static int GetGatheredCount(RequestStoryPuzzleResult request, string itemId)
    {
        if (itemId == "")
            return 0;
        int count = request.gatherRankingEventItem?.Find(item => item?.itemId == itemId)?.count ?? 0;
        return Math.Max(0, count);
    }

    static UserGatherRankingEventInfo GetGatheringInfo(Player player, MasterEvent gameEvent)
    {
        EventRecord record = GetOrAddRecord(player, gameEvent);
        int[] counts = record.ItemCounts;
        return new UserGatherRankingEventInfo
        {
            userId = (int)player.UserId, eventId = gameEvent.id, gatherPoint = gameEvent.active_flag == EventKind.Gathering ? record.Score : 0,
            item1Count = counts[0], item2Count = counts[1], item3Count = counts[2], item4Count = counts[3], item5Count = counts[4],
        };
    }
}
