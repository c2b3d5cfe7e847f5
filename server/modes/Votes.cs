using net;
using vosk;

namespace Velmira.Server;

/// <summary>The popularity votes. The other players vote too, more of them every hour until the end.</summary>
static class Votes
{
    const int VotesPerThanks = 10, CoinsOfThanks = 1000;

    /// <summary>What the others give a candidate by the end.</summary>
    const int FewestVotes = 600, MostVotes = 3000;

    public static ResponseVoteStatus Status(Player player, RequestVoteStatus request)
    {
        MasterVote vote = player.Master.List.masterVote.Find(row => row.id == request.voteId) ?? throw new Refusal(SystemErrorCode.REQUEST_PARAMETER);
        List<MasterVoteCandidate> candidates = player.Master.List.masterVoteCandidate.FindAll(row => row.vote_id == vote.id && row.data_type == 1);
        return new ResponseVoteStatus
        {
            candidateStatus = [.. candidates.Select(row => new VoteCandidateInfo
            {
                voteId = vote.id, candidateId = row.id, totalCount = OfOthers(player, vote, row) + Own(player, row),
            })],
            voteStatus = [.. candidates.Where(row => Own(player, row) > 0).Select(row => Info(player, row))],
        };
    }

    public static ResponseVoteVoteCandidate Vote(Player player, RequestVoteVoteCandidate request)
    {
        MasterVoteCandidate? candidate = player.Master.List.masterVoteCandidate.Find(row => row.id == request.candidateId && row.data_type == 1);
        MasterVote? vote = player.Master.List.masterVote.Find(row => row.id == candidate?.vote_id);
        if (candidate == null || vote == null || request.voteCount is not (1 or 10) || !JapanTime.InWindow(player.World.Now, vote.open_at, vote.close_at))
            throw new Refusal(SystemErrorCode.REQUEST_PARAMETER);
        player.Pay(vote.cost_item_id, request.voteCount, SystemErrorCode.ITEM_NUM_SHORT);

        int before = player.State.Season.Votes.Values.Sum();
        player.State.Season.Votes[candidate.id] = Own(player, candidate) + request.voteCount;
        if ((before + request.voteCount) / VotesPerThanks > before / VotesPerThanks)
            player.AddPresent(ItemKind.Item, Currencies.Coin, CoinsOfThanks, vote.name, "投票のおれいです！");
        return new ResponseVoteVoteCandidate
        {
            resource = player.Resource, items = player.GetChangedItems(), voteInfo = Info(player, candidate),
            presentCount = player.State.Presents.Count, presents = player.NewPresents,
        };
    }

    static int Own(Player player, MasterVoteCandidate candidate) => player.State.Season.Votes.GetValueOrDefault(candidate.id);

    static VoteInfo Info(Player player, MasterVoteCandidate candidate) =>
        new() { voteId = candidate.vote_id, candidateId = candidate.id, voteCount = Own(player, candidate) };

    /// <summary>Each candidate has her own friends, others in each season; some come early, some late.</summary>
    static int OfOthers(Player player, MasterVote vote, MasterVoteCandidate candidate)
    {
        long open = JapanTime.Seconds(vote.open_at), close = JapanTime.Seconds(vote.close_at);
        double passed = Math.Clamp((player.World.Now - open) / (double)Math.Max(1, close - open), 0, 1);
        var friends = new Random(HashCode(candidate.id) + (player.Master.HasFixedDates(vote.id) ? 0 : player.Master.Season));
        int all = friends.Next(FewestVotes, MostVotes);
        return (int)(all * Math.Pow(passed, 0.7 + (0.6 * friends.NextDouble())));
    }

    /// <summary>The same in every run of the program.</summary>
    static int HashCode(string text) => text.Aggregate(17, (hash, letter) => unchecked((hash * 31) + letter));
}
