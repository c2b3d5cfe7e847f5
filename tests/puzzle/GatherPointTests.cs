using net;

namespace Velmira.Tests.Puzzle;

/// <summary>Tests how many event points a finished stage gives.</summary>
public sealed class GatherPointTests : IDisposable
{
    readonly TestHost host = new();

    public void Dispose() => host.Dispose();

    /// <param name="config">See <see cref="CreateLog"/>.</param>
    /// <param name="expected">The type, points, count and character of each bonus.</param>
    [Theory]
    [InlineData("erase_piece,100,50 erase_piece,300,150 erase_piece,200,100", "ErasePiece 200 100 0")]
    [InlineData("erase_piece,100,150", "")]
    [InlineData("erase_piece_sp,10,5,3 erase_piece_sp,50,20,3 erase_piece_sp,90,21,3 erase_piece_sp,70,1,7", "ErasePieceSp 50 20 3")]
    [InlineData("spc_attack,50 spc_attack,80", "SpcAttack 160 2 0")]
    [InlineData("make_gold_piece,40,2 make_rainbow_piece,60,1", "MakeGoldPiece 40 2 0")]
    [InlineData("same_unit,30 rhythm_perfect,500 same_coordinate,70", "SameUnit 30 1 0")]
    [InlineData("use_skill,many,0", "UseSkill 0 0 0")]
    public void Each_bonus_counts_once_with_the_highest_level_reached(string config, string expected)
    {
        var log = CreateLog(config);
        log.CalcGatherEvent();
        var bonuses = log.GatherEvent.Bonus.Select(static bonus => $"{bonus.Type} {bonus.Point} {bonus.Cnt} {bonus.PieceId}");
        Assert.Equal(expected, string.Join(", ", bonuses));
    }

    [Fact]
    public void Items_pieces_and_bonuses_add_up()
    {
        var log = CreateLog("rhythm_perfect,500 erase_piece,100,50");
        PazzleEntrance.ServerParam = new() { perfectReward = new() { itemId = "b" } };
        log.CalcGatherEvent();
        var items = log.GatherEvent.Items.Select(static item => (item.Id, item.Cnt, item.Point));
        Assert.Equal([("a", 3, 30), ("b", 0, 0), ("", 0, 0), ("", 0, 0), ("", 0, 0)], items);
        Assert.Equal((30, 20, 100, 100, 230), GetSums());

        // The log also updates the result screen, so create one.
        new SceneObject("result").Add<SceneGameResult>();
        log.AddGatherEventRhythmPerfectItem(is_perfect: true);
        Assert.Equal((50, 20, 100, 600, 750), GetSums());

        (int Items, int PieceCount, int Pieces, int Bonuses, int Total) GetSums()
        {
            var sums = log.GatherEvent;
            return (sums.ItemPoint, sums.PieceCnt, sums.PiecePoint, sums.BonusPoint, sums.TotalPoint);
        }
    }

    /// <summary>
    /// Creates the log of a stage with 120 erased pieces (20 of character 3), three gold notes and two special attacks.
    /// </summary>
    /// <param name="config">The bonuses as "name,points,threshold,character", separated by spaces.</param>
    static PazzleLog CreateLog(string config)
    {
        MasterTables.Load(new ResponseMasterGetList
        {
            masterPuzzleConfig = [.. config.Split(' ').Select(ParseBonus)],
        });
        var stage = new SceneObject("stage");
        stage.Add<PazzleManager>().GatherEvent = new()
        {
            Active = true, EventId = "evt_1", EventType = GatherType.ByTime, ItemId = ["a", "b"], ItemPoint = [10, 20],
            PieceId = "chr_0003", PiecePoint = 5,
        };
        stage.Add<PazzleItem>().GatherItem = [new() { ItemId = "a", ItemNum = 3 }, new() { ItemId = "b" }];
        var board = stage.Add<PazzleBlockRoot>();
        board.ErasePieceCnt = 120;
        board.BornBombGoldCnt = 3;
        board.ErasePiece = [new() { CharaType = 3, Cnt = 20 }];
        PazzleData.SpattackCharaCnt = 2;
        PazzleData.TeamUnitName = "unit";
        return stage.Add<PazzleLog>();
    }

    static MasterPuzzleConfig ParseBonus(string row)
    {
        string[] columns = row.Split(',');
        return new()
        {
            event_id = "evt_1", data_type = DataType.InUse, name = columns[0], value2 = columns[1],
            value3 = columns.Length > 2 ? columns[2] : "", value4 = columns.Length > 3 ? columns[3] : "",
        };
    }
}
