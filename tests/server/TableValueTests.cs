using net;
using Velmira.Server;

namespace Velmira.Tests;

/// <summary>Tests values that the server supports but the game's own tables don't use.</summary>
public class TableValueTests
{
    const string ScoreAttack = "evt_0002", GatheringEvent = "evt_0006", EventItem = "gri_choco_1";

    /// <summary>An event score that no bot reaches.</summary>
    const int HighestScore = 7_000_000;

    /// <summary>The current season has the number 0.</summary>
    const int PreviousSeason = -1, NextSeason = 1;

    /// <summary>The first day of the current season.</summary>
    const string Today = "2027-01-05";

    [Fact]
    public void Stamina_for_video_ads_can_be_a_fractional_percentage()
    {
        const float Percent = 12.5f;
        using var fixture = new PlayerFixture(new CellChange("masterGameConfig", GameSetting.VideoAdStamina.Name, "value", $"{Percent}"));
        Player player = fixture.Player;
        int maxStamina = player.Rank.stamina, previousStamina = player.Resource.stamina;

        string code = VideoAds.Show(player, new()).adsCode;
        VideoAds.RecoverStamina(player, new() { adsCode = code });

        Assert.Equal(previousStamina + (int)(maxStamina * Percent / 100), player.Resource.stamina);
    }

    /// <summary>Special cards increase the points further. Bonus points are added last and not multiplied.</summary>
    /// <param name="stagePercent">The percentage in the table. Below 100, it has no effect.</param>
    [Theory]
    [InlineData(0, 100)]
    [InlineData(50, 100)]
    [InlineData(300, 300)]
    public void Stages_can_multiply_gathered_points(int stagePercent, int expectedPercent)
    {
        const int PieceCount = 10, CardPercent = 150, BonusPoints = 7;
        using var fixture = new PlayerFixture();
        Player player = fixture.Player;
        MasterStage stage = GetStage(player, GatheringEvent);
        stage.gather_point_effect_ratio = stagePercent;
        player.Master.List.masterEventGatherRanking[0].panel_point = 1;

        int score = PlayWithSpecialCard(player, stage, CardPercent, new()
        {
            gatherRankingEventPanelCount = PieceCount, gatherRankingEventBonusPoint = BonusPoints,
        });

        int points = PieceCount * expectedPercent / 100;
        Assert.Equal(points * CardPercent / 100 + BonusPoints, score);
    }

    [Fact]
    public void Special_cards_and_bonus_points_count_in_score_attacks_with_items()
    {
        const int Likes = 100, CardPercent = 150, BonusPoints = 7;
        using var fixture = new PlayerFixture();
        Player player = fixture.Player;
        player.Master.List.masterEventScoreAttack[0].event_type = ScoreAttackType.WithItems;

        int score = PlayWithSpecialCard(player, GetStage(player, ScoreAttack), CardPercent, new()
        {
            likePoint = Likes, gatherRankingEventBonusPoint = BonusPoints,
        });

        Assert.Equal(Likes * CardPercent / 100 + BonusPoints, score);
    }

    [Fact]
    public void Completed_login_bonus_with_relative_dates_starts_over_in_the_next_season()
    {
        const string Bonus = "lgb_2_0001";
        const int RewardCount = 7;
        using var fixture = new PlayerFixture(
            new CellChange("masterLoginBonus", Bonus, "open_at", "today"),
            new CellChange("masterLoginBonus", Bonus, "close_at", "today+20"));
        Player player = fixture.Player;

        for (int day = 1; day <= RewardCount; day++)
            LogInOnNewDay();
        Assert.True(LoginBonuses.IsCompleted(player, Bonus));
        player.State.NewLoginBonuses.Clear();

        player.State.Season = new SeasonState { Number = NextSeason };
        LogInOnNewDay();

        Assert.Contains(player.State.NewLoginBonuses, received => received.loginBonusId == Bonus);

        void LogInOnNewDay()
        {
            const int EarlierDay = 0;
            player.State.LoginDay = EarlierDay;
            LoginBonuses.RecordLogin(player);
        }
    }

    /// <summary>The game stops advertising a bonus when it's completed.</summary>
    [Fact]
    public void Birthday_bonus_is_completed_by_one_login()
    {
        const string Birthday = "lgb_9_0001";
        using var fixture = new PlayerFixture(
            new CellChange("masterLoginBonus", Birthday, "open_at", $"{Today} 00:00:00"),
            new CellChange("masterLoginBonus", Birthday, "close_at", $"{Today} 23:59:59"));
        Assert.False(LoginBonuses.IsCompleted(fixture.Player, Birthday));

        LoginBonuses.RecordLogin(fixture.Player);

        Assert.True(LoginBonuses.IsCompleted(fixture.Player, Birthday));
    }

    /// <summary>A new version of the game can replace parts of a board that players have already started.</summary>
    [Fact]
    public void Ornament_boards_keep_their_ornaments_when_a_part_is_replaced()
    {
        const int OldCount = 1, EnoughForAnyPart = 20;
        using var fixture = new PlayerFixture();
        Player player = fixture.Player;
        MasterEvent ornamentEvent = player.Master.List.masterEvent.Find(row => row.active_flag == EventKind.Ornaments)!;
        List<MasterEventCollectionRewardParts> parts = player.Master.List.masterEventCollectionRewardParts;
        string oldPart = parts[0].id, newPart = "ecp_new";
        AddOrnaments(OldCount);

        parts[0].id = newPart;
        AddOrnaments(EnoughForAnyPart);

        UserCollectionEventInfo board = Events.GetOrAddRecord(player, ornamentEvent).Board!;
        Assert.Equal(OldCount, GetCount(oldPart));
        Assert.Equal(EnoughForAnyPart, GetCount(newPart));
        Assert.Equal(OrnamentState.JustCompleted, board.state);

        void AddOrnaments(int countPerPart) => OrnamentBoards.AddOrnaments(player, Events.GetOrAddRecord(player, ornamentEvent).Board!,
            [.. parts.Select(part => new CollectionEventItemInfo { itemId = part.item_id, count = countPerPart })]);

        int? GetCount(string part) => board.userCollectionParts.Find(row => row.eventCollectionRewardPartsId == part)?.count;
    }

    [Fact]
    public void Event_with_fixed_dates_continues_in_the_next_season()
    {
        using PlayerFixture fixture = EnterSeasonAfterWinningEvent(closing: "2027-01-20 15:00:00");

        AssertKeepsScoreAndStage(fixture.Player);
        Assert.Contains(EventItem, fixture.Player.State.Items.Keys);
        Assert.Empty(fixture.Player.State.Presents);
    }

    [Fact]
    public void Event_with_fixed_dates_that_ended_last_season_is_rewarded()
    {
        using PlayerFixture fixture = EnterSeasonAfterWinningEvent(closing: "2026-12-20 15:00:00");

        AssertKeepsScoreAndStage(fixture.Player);
        Assert.DoesNotContain(EventItem, fixture.Player.State.Items.Keys);
        Assert.Contains(fixture.Player.State.Presents, present => present.message.StartsWith("1位"));
    }

    [Theory]
    [InlineData("2027-01-01 00:00:00", "2027-02-20 00:00:00", 1)]
    [InlineData("2027-01-01 00:00:00", "today+20", 0)]
    public void Purchases_of_a_set_are_counted_per_season_unless_all_dates_are_fixed(string opening, string closing, int expectedCount)
    {
        const string Set = "pst_0003";
        using var fixture = new PlayerFixture(
            new CellChange("masterPurchaseSetItem", Set, "open_at", opening),
            new CellChange("masterPurchaseSetItem", Set, "close_at", closing));
        Player player = fixture.Player;
        player.State.Season = new SeasonState { Number = PreviousSeason, Purchases = { [Set] = 1 } };

        Seasons.EnterCurrentSeason(player);

        PurchaseSetItem offer = Purchases.GetSetItems(player).Find(item => item.purchaseSetItemId == Set)!;
        Assert.Equal(expectedCount, offer.payCount);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Packs_can_contain_free_stones_which_a_set_replaces_with_its_items(bool isSet)
    {
        const int FreeStones = 5;
        using var fixture = new PlayerFixture();
        Player player = fixture.Player;
        MasterPurchaseSetItem set = player.Master.List.masterPurchaseSetItem[0];
        MasterPurchase pack = player.Master.List.masterPurchase.Find(row => row.pay_num == set.pay_num)!;
        pack.free_num = FreeStones;
        int previousStones = player.Resource.freeJewel;

        Purchases.Credit(player, new() { receipt = "receipt", productId = pack.product_id, purchaseSetItemId = isSet ? set.id : "" });

        Assert.Equal(previousStones + (isSet ? 0 : FreeStones), player.Resource.freeJewel);
    }

    /// <summary>It's noon on the first day.</summary>
    [Theory]
    [InlineData("today+1", true)]
    [InlineData("2027-01-05 12:00:01", true)]
    [InlineData("2027-01-05 12:00:00", false)]
    public void News_can_end(string closing, bool isListed)
    {
        const int News = 1;
        using var fixture = new PlayerFixture(new CellChange("server_news", $"{News}", "close_at", closing));

        Assert.Equal(isListed, NewsBoard.GetAll(fixture.Player).Exists(static notice => notice.noticeId == News));
    }

    /// <summary>The player's game begins on 5 January.</summary>
    [Theory]
    [InlineData("2027-01-04 23:59:59", false)]
    [InlineData("2027-01-05 00:00:00", true)]
    public void New_players_do_not_get_news_from_before_their_game(string opening, bool isListed)
    {
        const int News = 1;
        using var fixture = new PlayerFixture(new CellChange("server_news", $"{News}", "open_at", opening));

        Assert.Equal(isListed, NewsBoard.GetAll(fixture.Player).Exists(static notice => notice.noticeId == News));
    }

    static MasterStage GetStage(Player player, string eventId) => player.Master.List.masterStage.Find(row => row.event_id == eventId)!;

    /// <summary>Clears a stage with a single card that increases the event points. Returns the event's score.</summary>
    static int PlayWithSpecialCard(Player player, MasterStage stage, int cardPercent, RequestStoryPuzzleResult result)
    {
        const string Card = "crd_11_0009";
        player.Master.List.masterCardSpattack.Insert(0, new() { card_id = Card, stage_id = stage.id, event_effect_ratio = cardPercent });
        var play = new Server.Play { Season = player.Master.Season, Team = [player.AddCard(Card)] };
        Events.AddStageResult(player, stage, play, result);
        return Events.GetScores(player).Find(score => score.eventId == stage.event_id)!.score;
    }

    /// <summary>
    /// Creates a player who had the highest score in a gathering event last season. The event has fixed dates. Then
    /// enters the current season, which starts on January 5, 2027.
    /// </summary>
    static PlayerFixture EnterSeasonAfterWinningEvent(string closing)
    {
        const string Opening = "2026-12-10 15:00:00";
        var fixture = new PlayerFixture(
            new CellChange("masterEvent", GatheringEvent, "announce_at", Opening),
            new CellChange("masterEvent", GatheringEvent, "open_at", Opening),
            new CellChange("masterEvent", GatheringEvent, "close_at", closing),
            new CellChange("masterEvent", GatheringEvent, "end_at", closing));
        Player player = fixture.Player;
        player.State.Season = new SeasonState { Number = PreviousSeason, Events = { [GatheringEvent] = new() { Score = HighestScore } } };
        player.State.Stories.Add(Stages.CreateStory(GetStage(player, GatheringEvent).id));
        player.State.Items[EventItem] = 1;

        Seasons.EnterCurrentSeason(player);
        EventRankings.GiveRewards(player);
        return fixture;
    }

    static void AssertKeepsScoreAndStage(Player player)
    {
        Assert.Equal(HighestScore, Events.GetScores(player).Find(score => score.eventId == GatheringEvent)!.score);
        Assert.Contains(player.State.Stories, story => story.storyId == GetStage(player, GatheringEvent).id);
    }
}
