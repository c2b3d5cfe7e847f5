using net;

namespace Velmira.Tests;

// The cup, its ranking and the rewards for final ranks.
public sealed partial class EventTests
{
    [Fact]
    public void Player_has_no_rank_before_the_first_play()
    {
        ScoreAtackEventRankingInfo player = GetCupRanking().userScoreAttackRank;

        Assert.Equal(0, player.rank);
        // The first card of the team in the best play.
        Assert.Equal("", player.highLikePointCard1Id);
    }

    [Fact]
    public void Cup_uses_the_best_play_for_the_ranking_and_all_plays_for_the_total()
    {
        const int BestPlay = 90_000, OtherPlay = 20_000;

        Play(Cup, BestPlay);
        Play(Cup, OtherPlay);

        ResponseEventScoreAttackEventRanking ranking = GetCupRanking();
        Assert.Equal(BestPlay, ranking.userScoreAttackRank.highLikePoint);
        Assert.Equal(BestPlay + OtherPlay, ranking.totalScoreAttackPoint);
    }

    [Fact]
    public void Cup_ranking_starts_with_the_most_likes()
    {
        Play(Cup);

        List<ScoreAtackEventRankingInfo> entries = GetCupRanking().scoreAttackRanks;

        Assert.Equal(entries.OrderByDescending(entry => entry.highLikePoint), entries);
        Assert.Equal(Enumerable.Range(1, entries.Count), entries.Select(entry => entry.rank));
    }

    [Fact]
    public void List_of_nearby_ranks_contains_the_player()
    {
        Play(Cup);

        ResponseEventScoreAttackEventRanking ranking = GetCupRanking();

        Assert.Contains(ranking.scoreAttackUserRanks, entry => entry.rank == ranking.userScoreAttackRank.rank);
    }

    [Fact]
    public void Bots_overtake_a_player_who_stops_playing()
    {
        Play(Cup, likes: 90_000);
        int oldRank = GetCupRanking().userScoreAttackRank.rank;

        LogInAfter(TimeSpan.FromDays(4));

        ScoreAtackEventRankingInfo player = GetCupRanking().userScoreAttackRank;
        Assert.True(player.rank > oldRank, $"The player was in place {oldRank} and is now in place {player.rank}.");
        Assert.Equal(oldRank, player.lastRank);
    }

    [Fact]
    public void Bots_never_lose_likes_during_the_cup()
    {
        List<ScoreAtackEventRankingInfo> entriesBefore = GetCupRanking().scoreAttackRanks;

        LogInAfter(TimeSpan.FromDays(4));

        List<ScoreAtackEventRankingInfo> entriesAfter = GetCupRanking().scoreAttackRanks;
        Assert.All(entriesBefore, before =>
            Assert.Contains(entriesAfter, after => after.userId == before.userId && after.highLikePoint >= before.highLikePoint));
    }

    [Fact]
    public void Bots_stop_playing_when_the_cup_ends()
    {
        LogInAt(GetClosing(Cup));
        List<int> finalLikes = GetCupRanking().scoreAttackRanks.ConvertAll(entry => entry.highLikePoint);

        LogInAfter(TimeSpan.FromDays(1));

        Assert.Equal(finalLikes, GetCupRanking().scoreAttackRanks.Select(entry => entry.highLikePoint));
    }

    /// <summary>Otherwise, players with fully trained teams would win without a challenge.</summary>
    [Fact]
    public void Best_rival_in_the_cup_becomes_stronger_each_season()
    {
        const int Seasons = 4;
        int[] bestLikes = new int[Seasons];
        for (int season = 0; season < Seasons; season++)
        {
            LogInAt(GetClosing(Cup) + season * OneSeason);
            bestLikes[season] = GetCupRanking().scoreAttackRanks[0].highLikePoint;
        }

        Assert.Equal(bestLikes.Order(), bestLikes);
    }

    [Theory]
    [InlineData(Cup, 0)]
    [InlineData(Cup, 1)]
    [InlineData(ChocolateHunt, 0)]
    [InlineData(ChocolateHunt, 2)]
    public void Ranking_rewards_are_given_once_even_if_the_player_returns_in_a_later_season(string eventId, int seasonsLater)
    {
        LogInDuring(eventId);
        WinFirstPlace(eventId);

        LogInAt(GetClosing(eventId) + seasonsLater * OneSeason);
        AssertHasFirstPlaceRewards(eventId);

        // The server also checks for rewards whenever the player opens the home screen.
        client.Post<ResponseUserHome>(new RequestUserHome());
        AssertHasFirstPlaceRewards(eventId);
    }

    [Theory]
    [InlineData(Cup)]
    [InlineData(ChocolateHunt)]
    public void Card_for_first_place_has_the_level_and_luck_from_the_table(string eventId)
    {
        RewardSlot reward = GetFirstPlaceRewards(eventId).First(reward => reward.Type == ItemKind.Card);
        MasterPresentCondition expected = Tables.masterPresentCondition.Find(row => row.id == reward.ConditionId)!;
        LogInDuring(eventId);
        WinFirstPlace(eventId);
        LogInAt(GetClosing(eventId));

        long presentId = GetRankingPresents(eventId).Find(present => present.itemId == reward.Id)!.presentId;
        var received = client.Post<ResponsePresentReceive>(new RequestPresentReceive { presentIds = [presentId] });

        CardInfo card = Assert.Single(received.cards);
        Assert.Equal((reward.Id, expected.card_level, expected.card_luck_point), (card.cardId, card.level, card.luckPoint));
    }

    /// <summary>
    /// A friend's greeting changes the player's data, too. So it can delete the results of an old season before the
    /// player has logged in to get the rewards.
    /// </summary>
    [Fact]
    public void Ranking_rewards_are_given_before_a_greeting_deletes_the_results()
    {
        using TestClient friend = CreateFriend();
        WinFirstPlace(Cup);

        for (int season = 1; season <= MoreSeasonsThanStored; season++)
        {
            server.Clock.Now += OneSeason;
            friend.LogIn();
            friend.Post<ResponseFriendLike>(new RequestFriendLike { targetUserId = client.AccountId });
        }

        AssertFirstSeasonIsDeleted();
        AssertHasFirstPlaceRewards(Cup);
    }

    [Fact]
    public void Play_finished_after_the_cup_counts_if_no_rewards_have_been_given()
    {
        LogInAt(GetClosing(Cup).AddSeconds(-1));
        ResponseStoryPuzzleStart start = StartStage(GetEventStage(Cup).id);

        server.Clock.Now = GetClosing(Cup);
        FinishStage(start, CreateUnbeatableResult());
        // The player gets the rewards when opening the home screen.
        client.Post<ResponseUserHome>(new RequestUserHome());

        Assert.Equal(1, GetRank(Cup));
        AssertHasFirstPlaceRewards(Cup);
    }

    [Theory]
    [InlineData(Cup)]
    [InlineData(ChocolateHunt)]
    public void Play_finished_after_the_ranking_rewards_does_not_change_the_rank(string eventId)
    {
        LogInAt(GetClosing(eventId).AddSeconds(-1));
        Play(eventId, new RequestStoryPuzzleResult { likePoint = LikesToClear, gatherRankingEventPanelCount = 1 });
        ResponseStoryPuzzleStart start = StartStage(GetEventStage(eventId).id);

        // The player gets the rewards when logging in.
        LogInAt(GetClosing(eventId));
        int rewardedRank = GetRank(eventId);
        Assert.Contains(GetRankingPresents(eventId), present => present.message == rewardedRank + RankMessage);
        Assert.NotEqual(1, rewardedRank);

        FinishStage(start, CreateUnbeatableResult());
        Assert.Equal(rewardedRank, GetRank(eventId));
    }
}
