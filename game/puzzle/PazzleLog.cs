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

    public GatherEventT GatherEvent = new();

    public void CalcGatherEvent()
    {
    }

    /// <summary>The rhythm part tells whether it was perfect.</summary>
    public void AddGatherEventRhythmPerfectItem(bool is_perfect)
    {
    }
}
