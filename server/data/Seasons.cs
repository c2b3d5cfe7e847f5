using net;

namespace Velmira.Server;

/// <summary>Lays a player's season aside when the calendar has begun anew.</summary>
static class Seasons
{
    /// <summary>A clock that was wrong for a while and is put right finds the season that it left.</summary>
    const int Kept = 3;

    public static void Enter(Player player)
    {
        PlayerState state = player.State;
        // An older game began a play without it.
        state.Play?.Season ??= state.Season.Number;
        if (state.Season.Number == player.Master.Season)
            return;
        LayAside(player);
        state.PastSeasons.Add(state.Season);
        state.Season = state.PastSeasons.Find(season => season.Number == player.Master.Season)
            ?? new SeasonState { Number = player.Master.Season };
        state.PastSeasons.Remove(state.Season);
        if (state.PastSeasons.Count > Kept)
            Forget(player);
        TakeUp(state);
    }

    static void Forget(Player player)
    {
        PlayerState state = player.State;
        // Friends who play on bring a player who is away from season to season, too.
        EventRankings.PayPlaces(player);
        foreach (StoryInfo story in state.PastSeasons[0].Stories)
            state.FormerRanks[story.storyId] = Math.Max(story.clearRank, state.FormerRanks.GetValueOrDefault(story.storyId));
        state.PastSeasons.RemoveAt(0);
    }

    static void LayAside(Player player)
    {
        PlayerState state = player.State;
        state.Season.Stories = state.Stories.FindAll(story => player.Master.Stage(story.storyId) is { event_id: not "" });
        state.Stories.RemoveAll(state.Season.Stories.Contains);
        foreach (MasterEvent played in player.Master.List.masterEvent)
            if (state.Items.Remove(played.banner_item_id, out int held))
                state.Season.Items[played.banner_item_id] = held;
        foreach (MasterGacha gacha in player.Master.List.masterGacha.Where(gacha => gacha.open_at != ""))
            if (state.GachaDraws.Remove(gacha.id, out int draws))
                state.Season.GachaDraws[gacha.id] = draws;
    }

    static void TakeUp(PlayerState state)
    {
        state.Stories.AddRange(state.Season.Stories);
        state.Season.Stories = [];
        // A play that was interrupted for days must still find its stage.
        if (state.Play is { } play && !state.Stories.Exists(story => story.storyId == play.StageId))
            state.Stories.Add(Stages.NewRecord(play.StageId));
        foreach ((string item, int held) in state.Season.Items)
            state.Items[item] = held;
        state.Season.Items = [];
        foreach ((string gacha, int draws) in state.Season.GachaDraws)
            state.GachaDraws[gacha] = draws;
        state.Season.GachaDraws = [];
    }
}
