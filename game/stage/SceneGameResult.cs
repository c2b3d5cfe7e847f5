namespace Velmira;

/// <summary>
/// The curtain call. It takes over the figures of a stage, tells the server, lets every number count up in its place,
/// hands over the presents and leads on.
/// </summary>
public partial class SceneGameResult : Component
{
    static PazzleManager? m_pazzle_mana;

    int m_score;
    int initialTeamScore;
    int m_bonus;
    bool m_perfect;
    int m_coin;
    List<string> m_present_get = [];

    /// <summary>For each box its place among the rewards that the start promised.</summary>
    List<int> m_present_get_num = [];

    readonly List<PazzleTelopBox> m_collection_item_get = [];
    int skillCount;
    int penlightCount;
    int goldPieceCount;
    int reinbowPieceCount;
    int doramaCount;
    bool isHighScoreGather;
    bool isGather;
    string gatherEventId = "";
    readonly PazzleLog.GatherEventT gatherEvent = new();

    protected override void OnCreate() => m_pazzle_mana = SceneObject.Find<PazzleManager>();

    // The figures of the play

    /// <param name="init_score">The team's power at the start.</param>
    public void SetScore(int score, int init_score)
    {
        (m_score, initialTeamScore) = (score, init_score);
        m_bonus = 0;
    }

    /// <summary>From the rhythm part.</summary>
    public void SetBonus(int val, bool is_perfect) => (m_bonus, m_perfect) = (val, is_perfect);

    public void SetCoin(int val) => m_coin = val;

    /// <param name="array_num">For each box its place among the rewards that the start promised.</param>
    public void SetPresent(string[] array, int[] array_num)
    {
        m_present_get = [.. array];
        m_present_get_num = [.. array_num];
    }

    public void SetCollection(List<PazzleTelopBox> list)
    {
        m_collection_item_get.Clear();
        m_collection_item_get.AddRange(list);
    }

    public void SetMissionParam(int skillCount, int penlightCount, int goldPieceCount, int reinbowPieceCount, int doramaCount)
    {
        (this.skillCount, this.penlightCount, this.doramaCount) = (skillCount, penlightCount, doramaCount);
        (this.goldPieceCount, this.reinbowPieceCount) = (goldPieceCount, reinbowPieceCount);
    }

    public void SetHighScoreGatherEvent(bool is_gather, string event_id, string gather_id, PazzleLog.GatherEventT gather)
    {
        isHighScoreGather = is_gather;
        if (is_gather)
            CopyGatherEvent(event_id, gather);
    }

    public void SetGatherEvent(bool is_gather, string event_id, string gather_id, PazzleLog.GatherEventT gather)
    {
        isGather = is_gather;
        if (is_gather)
            CopyGatherEvent(event_id, gather);
    }

    /// <summary>The puzzle's own record ends with the puzzle.</summary>
    void CopyGatherEvent(string event_id, PazzleLog.GatherEventT gather)
    {
        gatherEventId = event_id;
        gatherEvent.Bonus = [.. gather.Bonus.Select(static line => new PazzleLog.GatherBonusT
        {
            Type = line.Type, Valid = line.Valid, Point = line.Point, PieceId = line.PieceId, Cnt = line.Cnt,
        })];
        gatherEvent.Items = [.. gather.Items.Select(static item => new PazzleLog.GatherItemT { Id = item.Id, Cnt = item.Cnt, Point = item.Point })];
        (gatherEvent.ItemPoint, gatherEvent.BonusPoint, gatherEvent.TotalPoint) = (gather.ItemPoint, gather.BonusPoint, gather.TotalPoint);
        (gatherEvent.PieceCnt, gatherEvent.PiecePoint) = (gather.PieceCnt, gather.PiecePoint);
    }
}
