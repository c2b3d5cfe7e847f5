using net;

namespace Velmira;

/// <summary>Counts what a stage is worth to a gather event.</summary>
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

        /// <summary>The character whose pieces were counted.</summary>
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

    /// <summary>The names of the bonuses in the puzzle's configuration, in the order of <see cref="GatherBonusTypeT"/>.</summary>
    static readonly string[] BonusName =
    [
        "erase_piece", "erase_piece_sp", "spc_attack", "make_rainbow_piece", "make_gold_piece", "rhythm_perfect", "use_skill", "same_unit",
    ];

    public GatherEventT GatherEvent = new();

    PazzleManager m_manager;
    PazzleItem m_item;
    PazzleBlockRoot m_block_root;
    bool rhythmPerfect;

    bool IsActive => m_manager.GatherEvent.Active || m_manager.HighScoreGatherEvent.Active;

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
        if (!m_manager.GatherEvent.Active)
            return;
        for (int i = 0; i < m_item.GatherItem.Count; i++)
        {
            var (item, box) = (GatherEvent.Items[i], m_item.GatherItem[i]);
            int place = m_manager.GatherEvent.ItemId.IndexOf(box.ItemId);
            item.Id = box.ItemId;
            item.Cnt = box.ItemNum;
            item.Point = place < 0 ? 0 : item.Cnt * m_manager.GatherEvent.ItemPoint[place];
            GatherEvent.ItemPoint += item.Point;
        }
    }

    public void CalcGatherEventPiecePoint()
    {
        const int Timed = 2;
        string[] parts = m_manager.GatherEvent.PieceId.Split('_');
        if (!m_manager.GatherEvent.Active || m_manager.GatherEvent.EventType != Timed || parts.Length != 2)
            return;
        if (FindErased(PazzleData.ToInt(parts[1])) is not { } erased)
            return;
        GatherEvent.PieceCnt = erased.Cnt;
        GatherEvent.PiecePoint = erased.Cnt * m_manager.GatherEvent.PiecePoint;
        kx_u.PRINT($"-----Piece: cnt={GatherEvent.PieceCnt} Point={GatherEvent.PiecePoint}");
    }

    public void CalcGatherEventBonusPoint()
    {
        GatherEvent.Bonus.Clear();
        var master = WebMasterData.Instance == null ? null : WebMasterData.Instance.Master;
        string event_id = m_manager.HighScoreGatherEvent.Active ? m_manager.HighScoreGatherEvent.EventId : m_manager.GatherEvent.EventId;
        for (int i = 0; i < BonusName.Length; i++)
        {
            // The best bonus comes first.
            List<MasterPuzzleConfig> rows = [.. (master?.masterPuzzleConfig ?? [])
                .Where(row => row.data_type > 0 && row.event_id == event_id && row.name == BonusName[i])
                .OrderByDescending(static row => PazzleData.ToInt(row.value2))];
            if (rows.Count > 0)
                CalcGatherEventBonus((GatherBonusTypeT)i, rows);
        }
        GatherEvent.BonusPoint = GatherEvent.Bonus.Sum(static bonus => bonus.Point);
    }

    /// <summary>The rhythm part tells whether it was perfect: that brings its reward and a bonus.</summary>
    public void AddGatherEventRhythmPerfectItem(bool is_perfect)
    {
        rhythmPerfect = is_perfect;
        if (!is_perfect || !IsActive)
            return;
        string reward = PazzleEntrance.ServerParam?.perfectReward?.itemId ?? "";
        if (m_item.GatherItem.Find(box => box.ItemId == reward) is { } found)
            found.ItemNum++;
        CalcGatherEvent();
        var result = SceneObject.Find<SceneGameResult>();
        if (m_manager.HighScoreGatherEvent.Active)
            result.SetHighScoreGatherEvent(true, m_manager.HighScoreGatherEvent.EventId, m_manager.HighScoreGatherEvent.GatherId, GatherEvent);
        else
            result.SetGatherEvent(true, m_manager.GatherEvent.EventId, m_manager.GatherEvent.GatherId, GatherEvent);
    }

    protected override void OnCreate()
    {
        m_manager = SceneObject.Find<PazzleManager>();
        m_item = SceneObject.Find<PazzleItem>();
        m_block_root = SceneObject.Find<PazzleBlockRoot>();
    }

    void CalcGatherEventBonus(GatherBonusTypeT type, List<MasterPuzzleConfig> rows)
    {
        switch (type)
        {
            case GatherBonusTypeT.ErasePiece:
                AddReached(type, rows, m_block_root.ErasePieceCnt);
                break;
            case GatherBonusTypeT.ErasePieceSp:
                foreach (var chara in rows.GroupBy(static row => PazzleData.ToInt(row.value4)))
                {
                    if (FindErased(chara.Key) is { } erased)
                        AddReached(type, chara, erased.Cnt, chara.Key);
                }
                break;
            case GatherBonusTypeT.SpcAttack when PazzleData.SpattackCharaCnt > 0:
                Add(type, PazzleData.ToInt(rows[0].value2) * PazzleData.SpattackCharaCnt, PazzleData.SpattackCharaCnt);
                break;
            case GatherBonusTypeT.MakeRainbowPiece:
                AddReached(type, rows, m_block_root.BornBombRainbowCnt);
                break;
            case GatherBonusTypeT.MakeGoldPiece:
                AddReached(type, rows, m_block_root.BornBombGoldCnt);
                break;
            case GatherBonusTypeT.RhythmPerfect when rhythmPerfect:
            case GatherBonusTypeT.SameUnit when PazzleData.TeamUnitName != "":
                Add(type, PazzleData.ToInt(rows[0].value2), 1);
                break;
            case GatherBonusTypeT.UseSkill:
                AddReached(type, rows, PazzleSkill.Instance.UseSkillCnt);
                break;
        }
    }

    /// <summary>The best bonus whose count was reached.</summary>
    void AddReached(GatherBonusTypeT type, IEnumerable<MasterPuzzleConfig> rows, int count, int piece_id = 0)
    {
        if (rows.FirstOrDefault(row => PazzleData.ToInt(row.value3) <= count) is { } row)
            Add(type, PazzleData.ToInt(row.value2), PazzleData.ToInt(row.value3), piece_id);
    }

    void Add(GatherBonusTypeT type, int point, int cnt, int piece_id = 0) =>
        GatherEvent.Bonus.Add(new GatherBonusT { Type = type, Valid = true, Point = point, Cnt = cnt, PieceId = piece_id });

    PazzleBlockRoot.ErasePieceT? FindErased(int chara) => Array.Find(m_block_root.ErasePiece, erased => erased.CharaType == chara && chara != 0);
}
