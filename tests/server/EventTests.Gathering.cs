using net;

namespace Velmira.Tests;

// Gathered items, special cards and doubled gifts.
public sealed partial class EventTests
{
    [Fact]
    public void Player_keeps_the_items_gathered_in_the_stage()
    {
        const int ItemCount = 7;
        const string UnknownItem = "unknown";
        string chocolate = GetEvent(ChocolateHunt).banner_item_id;
        LogInDuring(ChocolateHunt);

        ResponseStoryPuzzleStart start = StartStage(GetEventStage(ChocolateHunt).id);
        Assert.Equal([chocolate], start.gatherItems);
        ResponseStoryPuzzleResult result = FinishStage(start, new()
        {
            likePoint = LikesToClear,
            gatherRankingEventItem = [new() { itemId = chocolate, count = ItemCount }, new() { itemId = UnknownItem, count = 9 }],
        });

        Assert.Equal(ItemCount, result.items.Find(item => item.itemId == chocolate)!.count);
        Assert.DoesNotContain(result.items, item => item.itemId == UnknownItem);
    }

    [Fact]
    public void Gathered_items_and_pieces_give_points()
    {
        const int ItemCount = 7, PieceCount = 12;
        MasterEventGatherRanking rules = Tables.masterEventGatherRanking.Find(row => row.event_id == ChocolateHunt)!;
        LogInDuring(ChocolateHunt);
        UseTeam(OrdinaryCards);

        ResponseStoryPuzzleResult result = Play(ChocolateHunt, new RequestStoryPuzzleResult
        {
            likePoint = LikesToClear,
            gatherRankingEventItem = [new() { itemId = rules.item1_id, count = ItemCount }],
            gatherRankingEventPanelCount = PieceCount,
        });

        Assert.Equal(ItemCount * rules.item1_point + PieceCount * rules.panel_point, result.userGatherRanking.gatherPoint);
    }

    [Fact]
    public void Gathered_points_appear_on_the_event_screen_and_in_the_ranking()
    {
        LogInDuring(ChocolateHunt);
        int points = PlayAndGather(pieces: 10);

        var status = client.Post<ResponseEventGatherRankingEventStatus>(new RequestEventGatherRankingEventStatus { eventId = ChocolateHunt });
        ResponseEventGatherRankingEventRanking ranking = GetGatheringRanking();

        Assert.Equal(points, status.userGatherRanking.gatherPoint);
        Assert.Equal((ChocolateHunt, points), (ranking.userGatherRankingRank.eventId, ranking.userGatherRankingRank.gatherPoint));
        TotalGatherPointInfo total = Assert.Single(ranking.totalGatherPoints);
        Assert.Equal((ChocolateHunt, ranking.gatherRankingRanks.Sum(entry => entry.gatherPoint)), (total.eventId, total.totalGatherPoint));
    }

    [Fact]
    public void Special_card_increases_the_gathered_points()
    {
        MasterCardSpattack specialCard = GetSpecialCards(ChocolateHunt)[0];
        LogInDuring(ChocolateHunt);
        UseTeam(OrdinaryCards);
        int ordinaryPoints = PlayAndGather(pieces: 100);

        UseTeam([specialCard.card_id, OrdinaryCards[0], OrdinaryCards[1]]);
        int increasedPoints = PlayAndGather(pieces: 100);

        Assert.Equal(ordinaryPoints * specialCard.event_effect_ratio / 100, increasedPoints);
    }

    [Fact]
    public void Special_cards_increase_the_gathered_points_only_up_to_a_limit()
    {
        int maxPercent = GetSetting(GameSetting.SpecialBonusCap);
        MasterCardSpattack[] specialCards = GetSpecialCards(ChocolateHunt);
        int totalPercent = 100 + specialCards.Sum(card => card.event_effect_ratio - 100);
        Assert.True(totalPercent > maxPercent, "The bonuses must add up to more than the limit.");
        LogInDuring(ChocolateHunt);
        UseTeam(OrdinaryCards);
        int ordinaryPoints = PlayAndGather(pieces: 100);

        UseTeam(specialCards.Select(card => card.card_id));
        int increasedPoints = PlayAndGather(pieces: 100);

        Assert.Equal(ordinaryPoints * maxPercent / 100, increasedPoints);
    }

    [Fact]
    public void Special_cards_do_not_increase_bonus_points()
    {
        const int BonusPoints = 25;
        LogInDuring(ChocolateHunt);
        UseTeam(GetSpecialCards(ChocolateHunt).Select(card => card.card_id));

        ResponseStoryPuzzleResult result = Play(ChocolateHunt, new RequestStoryPuzzleResult
        {
            likePoint = LikesToClear, gatherRankingEventBonusPoint = BonusPoints,
        });

        Assert.Equal(BonusPoints, result.userGatherRanking.gatherPoint);
    }

    /// <summary>The more luck a team has, the more often one of the gifts is doubled.</summary>
    [Fact]
    public void Special_cards_increase_the_luck_of_the_team()
    {
        const int LuckPerCard = 300;
        MasterCardSpattack[] specialCards = GetSpecialCards(RecordHunt);
        int teamLuck = specialCards.Sum(card => LuckPerCard * card.luck_effect_ratio / 100);
        Assert.True(teamLuck >= LuckForDoubledGift, "The team doesn't have enough luck.");
        LogInDuring(RecordHunt);
        UseTeam(specialCards.Select(card => card.card_id), LuckPerCard);

        // Without the special cards' bonus, one in ten plays would have no doubled gift.
        for (int play = 1; play <= 50; play++)
            Assert.Contains(StartStage(GetEventStage(RecordHunt).id).friendRewards, gift => gift.count == 2);
    }

    [Fact]
    public void Record_panels_are_never_doubled()
    {
        LogInDuring(RecordHunt);
        UseTeam(OrdinaryCards, luckPerCard: LuckForDoubledGift);

        // The gifts are random, and only some plays offer a panel.
        List<RewardInfo> panels = [];
        for (int play = 1; play <= 20; play++)
        {
            List<RewardInfo> gifts = StartStage(GetEventStage(RecordHunt).id).friendRewards;
            Assert.Contains(gifts, gift => gift.count == 2);
            panels.AddRange(gifts.Where(gift => gift.itemType == ItemKind.SoundPart));
        }

        Assert.NotEmpty(panels);
        Assert.All(panels, panel => Assert.Equal(1, panel.count));
    }
}
