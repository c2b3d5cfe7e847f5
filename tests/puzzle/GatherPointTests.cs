using net;
using BonusType = Velmira.PazzleLog.GatherBonusTypeT;

namespace Velmira.Tests.Puzzle;

/// <summary>Tests how many event points a finished stage gives.</summary>
public sealed class GatherPointTests : IDisposable
{
    const string Event = "evt_1";

    // The player has found three of the first item and none of the second.
    const string FoundItem = "a", OtherItem = "b";
    const int FoundCount = 3, PointsPerFoundItem = 10, PointsPerOtherItem = 20;

    // The other results of the stage. The player has created gold notes, but no rainbow notes.
    const int ErasedPieces = 120, FavoriteCharacter = 3, ErasedFavoritePieces = 20, GoldNotes = 3, SpecialCards = 2;

    /// <summary>Points for each erased piece of the favorite character.</summary>
    const int PointsPerPiece = 5;

    readonly TestHost host = new();

    public void Dispose() => host.Dispose();

    [Fact]
    public void Only_the_highest_bonus_for_erased_pieces_that_was_reached_counts()
    {
        var bonuses = GetEarnedBonuses(
            CreateBonus("erase_piece", points: 100, requiredCount: 50),
            CreateBonus("erase_piece", points: 200, requiredCount: 100),
            CreateBonus("erase_piece", points: 300, requiredCount: ErasedPieces + 1));

        Assert.Equal([new(BonusType.ErasePiece, Points: 200, Count: 100)], bonuses);
    }

    [Fact]
    public void Too_few_erased_pieces_give_no_bonus() =>
        Assert.Empty(GetEarnedBonuses(CreateBonus("erase_piece", points: 100, requiredCount: ErasedPieces + 1)));

    [Fact]
    public void A_bonus_for_one_characters_pieces_ignores_all_others()
    {
        const int OtherCharacter = 7;

        var bonuses = GetEarnedBonuses(
            CreateBonus("erase_piece_sp", points: 10, requiredCount: 5, FavoriteCharacter),
            CreateBonus("erase_piece_sp", points: 50, requiredCount: ErasedFavoritePieces, FavoriteCharacter),
            CreateBonus("erase_piece_sp", points: 90, requiredCount: ErasedFavoritePieces + 1, FavoriteCharacter),
            CreateBonus("erase_piece_sp", points: 70, requiredCount: 1, OtherCharacter));

        Assert.Equal([new(BonusType.ErasePieceSp, Points: 50, Count: ErasedFavoritePieces, FavoriteCharacter)], bonuses);
    }

    [Fact]
    public void The_highest_bonus_for_special_attacks_counts_once_per_card()
    {
        var bonuses = GetEarnedBonuses(CreateBonus("spc_attack", points: 50), CreateBonus("spc_attack", points: 80));
        Assert.Equal([new(BonusType.SpcAttack, Points: SpecialCards * 80, Count: SpecialCards)], bonuses);
    }

    [Fact]
    public void Gold_notes_do_not_count_as_rainbow_notes()
    {
        var bonuses = GetEarnedBonuses(
            CreateBonus("make_gold_piece", points: 40, requiredCount: GoldNotes),
            CreateBonus("make_rainbow_piece", points: 60, requiredCount: 1));

        Assert.Equal([new(BonusType.MakeGoldPiece, Points: 40, Count: GoldNotes)], bonuses);
    }

    [Fact]
    public void A_team_that_forms_a_unit_gets_a_bonus()
    {
        PazzleData.TeamUnitName = "unit";

        // The other two can't be earned in the puzzle.
        var bonuses = GetEarnedBonuses(
            CreateBonus("same_unit", points: 30),
            CreateBonus("rhythm_perfect", points: 500),
            CreateBonus("same_coordinate", points: 70));

        Assert.Equal([new(BonusType.SameUnit, Points: 30, Count: 1)], bonuses);
    }

    [Fact]
    public void A_bonus_with_an_invalid_number_gives_no_points()
    {
        var invalidBonus = CreateBonus("use_skill", points: 0);
        // This column contains the points.
        invalidBonus.value2 = "many";

        var bonuses = GetEarnedBonuses(invalidBonus);

        Assert.Equal([new(BonusType.UseSkill, Points: 0, Count: 0)], bonuses);
    }

    [Fact]
    public void Items_pieces_and_bonuses_add_up()
    {
        // The second bonus can't be earned in the puzzle.
        var log = CreateLog(CreateBonus("erase_piece", points: 100, requiredCount: 50), CreateBonus("rhythm_perfect", points: 500));

        log.CalcGatherEvent();

        // The log has room for five items.
        var unused = ("", 0, 0);
        var items = log.GatherEvent.Items.Select(static item => (item.Id, item.Cnt, item.Point));
        Assert.Equal([(FoundItem, FoundCount, FoundCount * PointsPerFoundItem), (OtherItem, 0, 0), unused, unused, unused], items);
        Assert.Equal(ErasedFavoritePieces, log.GatherEvent.PieceCnt);
        AssertPoints(log, items: FoundCount * PointsPerFoundItem, pieces: ErasedFavoritePieces * PointsPerPiece, bonuses: 100);
    }

    [Fact]
    public void A_perfect_song_adds_an_item_and_a_bonus()
    {
        var log = CreateLog(CreateBonus("rhythm_perfect", points: 500));
        PazzleEntrance.ServerParam = new() { perfectReward = new() { itemId = OtherItem } };
        // The log also updates the result screen, so create one.
        new SceneObject("result").Add<SceneGameResult>();

        log.AddGatherEventRhythmPerfectItem(is_perfect: true);

        int itemPoints = (FoundCount * PointsPerFoundItem) + PointsPerOtherItem;
        AssertPoints(log, itemPoints, pieces: ErasedFavoritePieces * PointsPerPiece, bonuses: 500);
    }

    static void AssertPoints(PazzleLog log, int items, int pieces, int bonuses)
    {
        Assert.Equal(items, log.GatherEvent.ItemPoint);
        Assert.Equal(pieces, log.GatherEvent.PiecePoint);
        Assert.Equal(bonuses, log.GatherEvent.BonusPoint);
        Assert.Equal(items + pieces + bonuses, log.GatherEvent.TotalPoint);
    }

    static IEnumerable<EarnedBonus> GetEarnedBonuses(params MasterPuzzleConfig[] possibleBonuses)
    {
        var log = CreateLog(possibleBonuses);
        log.CalcGatherEvent();
        return log.GatherEvent.Bonus.Select(static bonus => new EarnedBonus(bonus.Type, bonus.Point, bonus.Cnt, bonus.PieceId));
    }

    /// <summary>Creates the log of a stage in which the player has collected the items and pieces above.</summary>
    static PazzleLog CreateLog(params MasterPuzzleConfig[] possibleBonuses)
    {
        MasterTables.Load(new ResponseMasterGetList { masterPuzzleConfig = [.. possibleBonuses] });
        var stage = new SceneObject("stage");

        stage.Add<PazzleManager>().GatherEvent = new()
        {
            Active = true, EventId = Event, EventType = GatherType.ByTime,
            ItemId = [FoundItem, OtherItem], ItemPoint = [PointsPerFoundItem, PointsPerOtherItem],
            PieceId = $"chr_{FavoriteCharacter:0000}", PiecePoint = PointsPerPiece,
        };
        stage.Add<PazzleItem>().GatherItem = [new() { ItemId = FoundItem, ItemNum = FoundCount }, new() { ItemId = OtherItem }];

        var board = stage.Add<PazzleBlockRoot>();
        board.ErasePieceCnt = ErasedPieces;
        board.BornBombGoldCnt = GoldNotes;
        board.ErasePiece = [new() { CharaType = FavoriteCharacter, Cnt = ErasedFavoritePieces }];

        PazzleData.SpattackCharaCnt = SpecialCards;
        return stage.Add<PazzleLog>();
    }

    static MasterPuzzleConfig CreateBonus(string name, int points, int requiredCount = 0, int character = 0) => new()
    {
        event_id = Event, data_type = DataType.InUse, name = name,
        value2 = points.ToString(), value3 = requiredCount.ToString(), value4 = character.ToString(),
    };

    /// <param name="Count">The required count, or the number of cards with a special attack.</param>
    sealed record EarnedBonus(BonusType Type, int Points, int Count, int Character = 0);
}
