using net;

namespace Velmira;

/// <summary>Calculates the event points for a stage in a gather event.</summary>
public class PazzleLog : Component
{
    public enum GatherBonusTypeT
    {
        ErasePiece, ErasePieceSp, SpcAttack, MakeRainbowPiece, MakeGoldPiece, RhythmPerfect, UseSkill, SameUnit, SameCoordinate, Max,
    }

    public class GatherItemT
    {
        public string Id = "";
        public int Cnt;
        public int Point;
    }

    public class GatherBonusT
    {
        public GatherBonusTypeT Type = GatherBonusTypeT.Max;
        public bool Valid;
        public int Point;

        /// <summary>
        /// The character whose pieces must be erased for the bonus. 0 if the bonus is for something else.
        /// </summary>
        public int PieceId;

        public int Cnt;
    }

    public class GatherEventT
    {
        public const int GatherItemCnt = 5;

        public GatherItemT[] Items = [new(), new(), new(), new(), new()];
        public List<GatherBonusT> Bonus = [];
        public int ItemPoint, PieceCnt, PiecePoint, BonusPoint, TotalPoint;
    }

    /// <summary>Names of the bonuses in the master data, by <see cref="GatherBonusTypeT"/>.</summary>
    internal static readonly string[] BonusNames =
    [
        "erase_piece", "erase_piece_sp", "spc_attack", "make_rainbow_piece", "make_gold_piece", "rhythm_perfect", "use_skill",
        "same_unit", "same_coordinate",
    ];

    public GatherEventT GatherEvent = new();

    PazzleManager manager;
    PazzleItem items;
    PazzleBlockRoot board;
    bool isRhythmPerfect;

    PazzleManager.GatherEventT EventSettings => manager.GatherEvent;

    bool IsActive => EventSettings.Active || manager.HighScoreGatherEvent.Active;

    public void CalcGatherEvent()
    {
        if (!IsActive)
            return;

        CalcGatherEventItemPoint();
        CalcGatherEventPiecePoint();
        CalcGatherEventBonusPoint();
        GatherEvent.TotalPoint = GatherEvent.ItemPoint + GatherEvent.PiecePoint + GatherEvent.BonusPoint;
    }

    public void CalcGatherEventItemPoint()
    {
        GatherEvent.ItemPoint = 0;
        if (!EventSettings.Active)
            return;

        for (int i = 0; i < items.GatherItem.Count; i++)
        {
            var box = items.GatherItem[i];
            int index = EventSettings.ItemId.IndexOf(box.ItemId);
            int pointsPerItem = index < 0 ? 0 : EventSettings.ItemPoint[index];

            var item = GatherEvent.Items[i];
            item.Id = box.ItemId;
            item.Cnt = box.ItemNum;
            item.Point = item.Cnt * pointsPerItem;
            GatherEvent.ItemPoint += item.Point;
        }
    }

    public void CalcGatherEventPiecePoint()
    {
        if (!EventSettings.Active || !EventSettings.IsTimed)
            return;

        string[] parts = EventSettings.PieceId.Split('_');
        if (parts.Length != 2)
            return;

        var erased = FindErasedPieces(PazzleData.ParseIntOrZero(parts[1]));
        if (erased == null)
            return;

        GatherEvent.PieceCnt = erased.Cnt;
        GatherEvent.PiecePoint = erased.Cnt * EventSettings.PiecePoint;
        kx_u.PRINT($"-----Piece: cnt={GatherEvent.PieceCnt} Point={GatherEvent.PiecePoint}");
    }

    public void CalcGatherEventBonusPoint()
    {
        GatherEvent.Bonus.Clear();

        var master = WebMasterData.Instance == null ? null : WebMasterData.Instance.Master;
        var config = master?.masterPuzzleConfig ?? [];
        string eventId = manager.HighScoreGatherEvent.Active ? manager.HighScoreGatherEvent.EventId : EventSettings.EventId;

        // SameCoordinate, the last type, is never earned in a stage.
        for (var type = GatherBonusTypeT.ErasePiece; type <= GatherBonusTypeT.SameUnit; type++)
        {
            string name = BonusNames[(int)type];
            var rows = config.FindAll(row => row.IsInUse && row.event_id == eventId && row.name == name);
            List<MasterPuzzleConfig> highestFirst = [.. rows.OrderByDescending(GetPoints)];
            if (highestFirst.Count > 0)
                AddEarnedBonuses(type, highestFirst);
        }

        GatherEvent.BonusPoint = GatherEvent.Bonus.Sum(static bonus => bonus.Point);
    }

    /// <summary>Called after the rhythm game. Adds an extra item and a bonus if the result was perfect.</summary>
    public void AddGatherEventRhythmPerfectItem(bool is_perfect)
    {
        isRhythmPerfect = is_perfect;
        if (!is_perfect || !IsActive)
            return;

        AddPerfectReward();
        CalcGatherEvent();
        UpdateResultScreen();
    }

    void AddPerfectReward()
    {
        string reward = PazzleEntrance.ServerParam?.perfectReward?.itemId ?? "";
        var extraItem = items.GatherItem.Find(box => box.ItemId == reward);
        if (extraItem != null)
            extraItem.ItemNum++;
    }

    void UpdateResultScreen()
    {
        var result = SceneObject.Find<SceneGameResult>();
        var highScoreEvent = manager.HighScoreGatherEvent;
        if (highScoreEvent.Active)
            result.SetHighScoreGatherEvent(is_gather: true, highScoreEvent.EventId, highScoreEvent.GatherId, GatherEvent);
        else
            result.SetGatherEvent(is_gather: true, EventSettings.EventId, EventSettings.GatherId, GatherEvent);
    }

    protected override void OnCreate()
    {
        manager = SceneObject.Find<PazzleManager>();
        items = SceneObject.Find<PazzleItem>();
        board = SceneObject.Find<PazzleBlockRoot>();
    }

    void AddEarnedBonuses(GatherBonusTypeT type, List<MasterPuzzleConfig> highestFirst)
    {
        switch (type)
        {
            case GatherBonusTypeT.ErasePiece:
                AddHighestBonus(type, highestFirst, board.ErasePieceCnt);
                break;
            case GatherBonusTypeT.ErasePieceSp:
                AddCharacterBonuses(highestFirst);
                break;
            case GatherBonusTypeT.SpcAttack when PazzleData.SpattackCharaCnt > 0:
                AddBonus(type, GetPoints(highestFirst[0]) * PazzleData.SpattackCharaCnt, PazzleData.SpattackCharaCnt);
                break;
            case GatherBonusTypeT.MakeRainbowPiece:
                AddHighestBonus(type, highestFirst, board.BornBombRainbowCnt);
                break;
            case GatherBonusTypeT.MakeGoldPiece:
                AddHighestBonus(type, highestFirst, board.BornBombGoldCnt);
                break;
            case GatherBonusTypeT.RhythmPerfect when isRhythmPerfect:
            case GatherBonusTypeT.SameUnit when PazzleData.TeamUnitName != "":
                AddBonus(type, GetPoints(highestFirst[0]), cnt: 1);
                break;
            case GatherBonusTypeT.UseSkill:
                AddHighestBonus(type, highestFirst, PazzleSkill.Instance.UseSkillCnt);
                break;
        }
    }

    /// <summary>Adds the highest bonus that was reached for the pieces of each character.</summary>
    void AddCharacterBonuses(List<MasterPuzzleConfig> highestFirst)
    {
        foreach (var characterRows in highestFirst.GroupBy(GetCharacter))
        {
            int chara = characterRows.Key;
            var erased = FindErasedPieces(chara);
            if (erased != null)
                AddHighestBonus(GatherBonusTypeT.ErasePieceSp, characterRows, erased.Cnt, chara);
        }
    }

    /// <summary>Adds the highest bonus whose required count has been reached, if any.</summary>
    /// <param name="highestFirst">The possible bonuses, starting with the highest.</param>
    void AddHighestBonus(GatherBonusTypeT type, IEnumerable<MasterPuzzleConfig> highestFirst, int count, int piece_id = 0)
    {
        var reached = highestFirst.FirstOrDefault(row => GetRequiredCount(row) <= count);
        if (reached != null)
            AddBonus(type, GetPoints(reached), GetRequiredCount(reached), piece_id);
    }

    void AddBonus(GatherBonusTypeT type, int point, int cnt, int piece_id = 0) =>
        GatherEvent.Bonus.Add(new GatherBonusT { Type = type, Valid = true, Point = point, Cnt = cnt, PieceId = piece_id });

    PazzleBlockRoot.ErasePieceT? FindErasedPieces(int chara) =>
        chara == 0 ? null : Array.Find(board.ErasePiece, erased => erased.CharaType == chara);

    // Reading a bonus from its row in the master data

    static int GetPoints(MasterPuzzleConfig row) => PazzleData.ParseIntOrZero(row.value2);

    /// <summary>Returns the number of pieces, notes or skills that the bonus requires.</summary>
    static int GetRequiredCount(MasterPuzzleConfig row) => PazzleData.ParseIntOrZero(row.value3);

    /// <summary>
    /// Returns the character whose pieces must be erased for the bonus. 0 if the bonus is for something else.
    /// </summary>
    static int GetCharacter(MasterPuzzleConfig row) => PazzleData.ParseIntOrZero(row.value4);
}
