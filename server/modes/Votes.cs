using net;
using vosk;

namespace Velmira.Server;

/// <summary>Popularity votes. Bots vote too, so the counts grow until the end.</summary>
static class Votes
{
    const int VotesPerGift = 10, GiftCoins = 1000;

    /// <summary>Minimum and maximum number of votes that a candidate gets from bots by the end.</summary>
    const int MinBotVotes = 600, MaxBotVotes = 3000;

    public static ResponseVoteStatus GetStatus(Player player, RequestVoteStatus request)
    {
        MasterVote vote = player.Master.List.masterVote.Find(row => row.id == request.voteId) ?? throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);
        List<MasterVoteCandidate> candidates = player.Master.List.masterVoteCandidate.FindAll(row => row.vote_id == vote.id && row.IsInUse);

        return new ResponseVoteStatus
        {
            candidateStatus = [.. candidates.Select(row => new VoteCandidateInfo
            {
                voteId = vote.id, candidateId = row.id, totalCount = GetBotVotes(player, vote, row) + GetPlayerVotes(player, row),
            })],
            voteStatus = [.. candidates.Where(row => GetPlayerVotes(player, row) > 0).Select(row => CreateInfo(player, row))],
        };
    }

    public static ResponseVoteVoteCandidate Vote(Player player, RequestVoteVoteCandidate request)
    {
        MasterVoteCandidate? candidate = player.Master.List.masterVoteCandidate.Find(row => row.id == request.candidateId && row.IsInUse);
        MasterVote? vote = player.Master.List.masterVote.Find(row => row.id == candidate?.vote_id);
        bool isValidCount = request.voteCount is 1 or 10;
        if (candidate == null || vote == null || !isValidCount)
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);
        if (!JapanTime.IsBetween(player.World.Now, vote.open_at, vote.close_at))
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);

        player.Pay(vote.cost_item_id, request.voteCount, SystemErrorCode.ITEM_NUM_SHORT);

        int previousVotes = player.State.Season.Votes.Values.Sum();
        int votes = previousVotes + request.voteCount;
        player.State.Season.Votes[candidate.id] = GetPlayerVotes(player, candidate) + request.voteCount;

        bool hasEarnedGift = votes / VotesPerGift > previousVotes / VotesPerGift;
        if (hasEarnedGift)
            player.AddPresent(new(ItemKind.Item, ItemIds.Coins, GiftCoins), vote.name, "投票のおれいです！");

        return new ResponseVoteVoteCandidate
        {
            resource = player.Resource, items = player.GetChangedItems(), voteInfo = CreateInfo(player, candidate),
            presentCount = player.State.Presents.Count, presents = player.NewPresents,
        };
    }

    static int GetPlayerVotes(Player player, MasterVoteCandidate candidate) => player.State.Season.Votes.GetValueOrDefault(candidate.id);

    static VoteInfo CreateInfo(Player player, MasterVoteCandidate candidate) =>
        new() { voteId = candidate.vote_id, candidateId = candidate.id, voteCount = GetPlayerVotes(player, candidate) };

    /// <summary>
    /// Returns how many bots have voted for a candidate so far. The final count and the pace are random, but fixed for
    /// each season.
    /// </summary>
    static int GetBotVotes(Player player, MasterVote vote, MasterVoteCandidate candidate)
    {
        long open = JapanTime.ParseUnixTime(vote.open_at), close = JapanTime.ParseUnixTime(vote.close_at);
        double elapsedFraction = Math.Clamp((player.World.Now - open) / (double)Math.Max(1, close - open), 0, 1);

        int season = player.Master.HasFixedDates(vote.id) ? 0 : player.Master.Season;
        var random = new Random(GetStableHash(candidate.id) + season);
        int finalCount = random.Next(MinBotVotes, MaxBotVotes);
        // Below 1, most bots vote early. Above 1, most vote late.
        double pace = 0.7 + (0.6 * random.NextDouble());
        return (int)(finalCount * Math.Pow(elapsedFraction, pace));
    }

    /// <summary>Returns a hash code that, unlike string.GetHashCode, is the same in every process.</summary>
    static int GetStableHash(string text) => text.Aggregate(17, (hash, letter) => unchecked((hash * 31) + letter));
}
