using System.Collections;
using net;

namespace Velmira;

/// <summary>The current popularity vote and its standings, which are cached for a few minutes.</summary>
public static class VoteData
{
    public class EntryT
    {
        public MasterVoteCandidate Candidate = new();

        /// <summary>Votes from all players, or only from this player while the standings are hidden.</summary>
        public int VoteCount;

        public int Rank;

        /// <summary>Sprite name of the medal. Candidates below third place share an empty medal.</summary>
        public string Medal => $"medal_{(IsRanked && Rank <= MedalCount ? Rank : 0)}";

        public string CountText => $"{(TimeRange == HomeEvent.TimeRangeT.Hide ? "あなたの" : "現在の")}投票数　{VoteCount:N0}票";

        public string GetRankText(string unit) => IsRanked ? $"{Rank}{unit}" : "";
    }

    const int MedalCount = 3;

    public static HomeEvent.TimeRangeT TimeRange;

    /// <summary>Candidates, sorted by number of votes (highest first).</summary>
    public static List<EntryT> EntryList = [];

    static MasterVote? currentVote;

    /// <summary>Server time at which the standings were last fetched.</summary>
    static long VoteResultGetTime;

    public static MasterVote? Vote => currentVote;

    /// <summary>Whether players can vote now.</summary>
    public static bool IsOpen => TimeRange is HomeEvent.TimeRangeT.Open or HomeEvent.TimeRangeT.Hide;

    public static bool IsOver => TimeRange is HomeEvent.TimeRangeT.Close or HomeEvent.TimeRangeT.End;

    /// <summary>Whether ranks are shown.</summary>
    public static bool IsRanked => TimeRange == HomeEvent.TimeRangeT.Open || IsOver;

    /// <summary>Whether the vote has entered another phase since its standings were fetched.</summary>
    public static bool IsOutdated => currentVote != null && HomeEvent.GetVoteTimeRange(currentVote) != TimeRange;

    /// <summary>Number of tickets the player has. Each vote costs one.</summary>
    public static int TicketCnt => UserPrefs.Instance.User.ItemInfo.Find(static item => item.itemId == currentVote?.cost_item_id)?.count ?? 0;

    /// <summary>Clears the cache. Called when the player switches to another account.</summary>
    public static void Clear()
    {
        currentVote = null;
        EntryList = [];
    }

    /// <summary>Finds the current or next vote, and fetches its standings if the cached ones are out of date.</summary>
    public static IEnumerator Update()
    {
        string? previousId = currentVote?.id;
        currentVote = WebMasterData.Instance.Master?.masterVote?.Find(static vote =>
            HomeEvent.GetVoteTimeRange(vote) is not (HomeEvent.TimeRangeT.Before or HomeEvent.TimeRangeT.End));
        if (currentVote == null)
        {
            EntryList = [];
            yield break;
        }

        // Fetch the standings if there is another vote, if it has entered another phase, or after a few minutes.
        var range = HomeEvent.GetVoteTimeRange(currentVote);
        bool hasChanged = previousId != currentVote.id || range != TimeRange;
        bool isOutdated = hasChanged || GameConfig.IsExpired(VoteResultGetTime, "vote_update_time", defaultMinutes: 5);
        if (!isOutdated)
            yield break;

        TimeRange = range;
        Log.Line($"----TimeRange={TimeRange}");
        yield return RequestRoutine.Send<ResponseVoteStatus>(static callback => WebAPI.VoteStatus(callback, currentVote!.id), CreateEntries);
    }

    static void CreateEntries(ResponseVoteStatus response)
    {
        VoteResultGetTime = response.time;

        // Candidate IDs are only unique within a vote.
        List<VoteCandidateInfo> allVotes = (response.candidateStatus ?? []).FindAll(static votes => votes.voteId == currentVote!.id);
        List<VoteInfo> ownVotes = response.voteStatus ?? [];

        var candidates = GetListedCandidates(allVotes);
        EntryList = [.. candidates.Select(candidate => new EntryT
        {
            Candidate = candidate,
            VoteCount = GetVisibleVoteCount(candidate.id, allVotes, ownVotes),
        })];
        UpdateRanks();
    }

    /// <summary>Returns a candidate's total votes. While these are hidden, returns the player's own votes.</summary>
    static int GetVisibleVoteCount(string candidateId, List<VoteCandidateInfo> allVotes, List<VoteInfo> ownVotes) => TimeRange switch
    {
        HomeEvent.TimeRangeT.Announce => 0,
        HomeEvent.TimeRangeT.Hide => ownVotes.Find(votes => votes.candidateId == candidateId)?.voteCount ?? 0,
        _ => allVotes.Find(votes => votes.candidateId == candidateId)?.totalCount ?? 0,
    };

    /// <summary>
    /// Returns the candidates to list. While ranks are shown, omits candidates without a vote count. If no candidate
    /// has a vote count, returns all candidates.
    /// </summary>
    static MasterVoteCandidate[] GetListedCandidates(List<VoteCandidateInfo> voteCounts)
    {
        MasterVoteCandidate[] candidates = [.. (WebMasterData.Instance.Master?.masterVoteCandidate ?? [])
            .Where(static row => row.vote_id == currentVote!.id).OrderByDescending(static row => row.display_order)];

        foreach (var votes in voteCounts)
        {
            if (!Array.Exists(candidates, candidate => candidate.id == votes.candidateId))
                Log.Line($"candidateId={votes.candidateId} No Find!");
        }

        if (!IsRanked)
            return candidates;

        var ranked = Array.FindAll(candidates, candidate => voteCounts.Exists(votes => votes.candidateId == candidate.id));
        return ranked.Length > 0 ? ranked : candidates;
    }

    /// <summary>Updates the displayed number of votes after the player has voted.</summary>
    /// <param name="ownVotes">The player's total votes for this candidate, or null if the response omits them.</param>
    public static void UpdateVoteCount(EntryT entry, int newVotes, VoteInfo? ownVotes)
    {
        if (ownVotes == null)
            return;

        bool showsOnlyOwnVotes = TimeRange == HomeEvent.TimeRangeT.Hide;
        if (showsOnlyOwnVotes)
            entry.VoteCount = ownVotes.voteCount;
        else
            entry.VoteCount += newVotes;
    }

    /// <summary>Sorts the candidates and sets their ranks. Candidates with the same vote count share a rank.</summary>
    public static void UpdateRanks()
    {
        EntryList = [.. EntryList.OrderByDescending(static entry => entry.VoteCount)];
        for (int i = 0; i < EntryList.Count; i++)
        {
            bool isTied = i > 0 && EntryList[i].VoteCount == EntryList[i - 1].VoteCount;
            EntryList[i].Rank = isTied ? EntryList[i - 1].Rank : i + 1;
        }
    }
}
