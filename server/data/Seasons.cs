using net;

namespace Velmira.Server;

/// <summary>Moves a player to the current season and stores the results of the previous one.</summary>
static class Seasons
{
    /// <summary>Number of past seasons to keep. If a wrong clock is corrected, players return to one of them.</summary>
    const int MaxPastSeasons = 3;

    public static void EnterCurrentSeason(Player player)
    {
        PlayerState state = player.State;
        // Saves from older versions don't contain the season in which a stage was started.
        if (state.Play != null)
            state.Play.Season ??= state.Season.Number;

        int currentSeason = player.Master.Season;
        if (state.Season.Number == currentSeason)
            return;

        StoreSeason(player);
        SeasonState previous = state.Season;
        // If the clock was set back, the current season can be among the past ones.
        state.Season = state.PastSeasons.Find(season => season.Number == currentSeason) ?? new SeasonState { Number = currentSeason };
        state.PastSeasons.Remove(state.Season);
        state.PastSeasons.Add(previous);

        MoveResultsWithFixedDates(player.Master, previous, state.Season);
        if (state.PastSeasons.Count > MaxPastSeasons)
            DeleteOldestSeason(player);
        RestoreSeason(state);
    }

    static void DeleteOldestSeason(Player player)
    {
        PlayerState state = player.State;
        // Players normally get the rewards at login. But a friend's request can delete the season before that, so give
        // the rewards now.
        EventRankings.GiveRewards(player);

        foreach (StoryInfo story in state.PastSeasons[0].Stories)
            state.FormerClearRanks[story.storyId] = Math.Max(story.clearRank, state.FormerClearRanks.GetValueOrDefault(story.storyId));
        state.PastSeasons.RemoveAt(0);
    }

    static void StoreSeason(Player player)
    {
        PlayerState state = player.State;
        MasterData tables = player.Master;
        state.Season.Stories = state.Stories.FindAll(story => IsSeasonalStage(tables, story.storyId));
        state.Stories.RemoveAll(state.Season.Stories.Contains);

        foreach (string item in GetExpiringItems(player))
            if (state.Items.Remove(item, out int count))
                state.Season.Items[item] = count;

        var seasonalGachas = tables.List.masterGacha.Where(gacha =>
            !Period.IsUnlimited(gacha.open_at, gacha.close_at) && !tables.HasFixedDates(gacha.id));
        foreach (MasterGacha gacha in seasonalGachas)
            if (state.GachaDraws.Remove(gacha.id, out int draws))
                state.Season.GachaDraws[gacha.id] = draws;
    }

    /// <summary>Whether a stage belongs to an event that repeats every season.</summary>
    static bool IsSeasonalStage(MasterData tables, string stageId) =>
        tables.FindStage(stageId) is { event_id: not "" } stage && !tables.HasFixedDates(stage.event_id);

    /// <summary>
    /// Returns the items from last season's events that can't be used any more, because none of their events continues.
    /// </summary>
    static IEnumerable<string> GetExpiringItems(Player player)
    {
        List<MasterEvent> events = player.Master.List.masterEvent;
        IEnumerable<string> continuingItems = events.Where(Continues).Select(gameEvent => gameEvent.banner_item_id);
        return events.Select(gameEvent => gameEvent.banner_item_id).Except(continuingItems);

        // The new season has already begun, so an event with fixed dates continues in it if it's running now.
        bool Continues(MasterEvent gameEvent) =>
            player.Master.HasFixedDates(gameEvent.id) && JapanTime.IsBetween(player.World.Now, gameEvent.open_at, gameEvent.end_at);
    }

    /// <summary>
    /// Moves the results of events, offers and votes with fixed dates to the new season, because they don't end with
    /// the old one.
    /// </summary>
    static void MoveResultsWithFixedDates(MasterData tables, SeasonState previous, SeasonState current)
    {
        Move(previous.Events, current.Events, tables.HasFixedDates);
        Move(previous.Purchases, current.Purchases, tables.HasFixedDates);
        Move(previous.Votes, current.Votes, id => tables.List.masterVoteCandidate.Exists(row => row.id == id && tables.HasFixedDates(row.vote_id)));
    }

    static void Move<T>(Dictionary<string, T> from, Dictionary<string, T> to, Func<string, bool> isMoved)
    {
        foreach (string id in from.Keys.Where(isMoved))
            if (from.Remove(id, out T? result))
                to[id] = result;
    }

    /// <summary>
    /// Gives back what <see cref="StoreSeason"/> removed when the player left this season. A new season is empty.
    /// </summary>
    static void RestoreSeason(PlayerState state)
    {
        state.Stories.AddRange(state.Season.Stories);
        state.Season.Stories = [];

        // StoreSeason has just removed the other season's counts, so there is nothing to add up.
        foreach ((string item, int count) in state.Season.Items)
            state.Items[item] = count;
        state.Season.Items = [];

        foreach ((string gacha, int draws) in state.Season.GachaDraws)
            state.GachaDraws[gacha] = draws;
        state.Season.GachaDraws = [];

        // An interrupted stage can be finished days later, so the list must still contain the stage.
        if (state.Play is { } play && !state.Stories.Exists(story => story.storyId == play.StageId))
            state.Stories.Add(Stages.CreateStory(play.StageId));
    }
}
