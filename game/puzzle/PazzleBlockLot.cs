namespace Velmira;

/// <summary>Draws the pieces that come onto the board.</summary>
public class PazzleBlockLot : Component
{
    const int Weight = 10;

    static readonly int[] cheats = [0, 4, 2, 0, 0, 2, 1, 2, 1, 4, 5, 4, 3, 1, 5, 2, 0, 2, 2, 1, 5, 4, 3, 4, 2, 3, 4, 3, 2, 4];

    readonly List<PazzleBlockLotData> m_list = [];
    readonly List<PazzleBlockLotData> m_list_sub = [];
    readonly List<PazzleBlockPatternData> m_list_pat = [];
    int m_lot_total, m_lot_total_sub;

    /// <summary>Some entry is excluded for a while.</summary>
    bool m_invalid_check;

    /// <summary>Seconds for which only the sub-list is drawn.</summary>
    float m_sub_time;

    Action? m_callback_sub;
    PazzleBlockPatternData? m_pattern;

    /// <summary>Shifts the pieces of a pattern that is not fixed.</summary>
    int m_pattern_type;

    PazzleTime m_time;

    /// <summary>Place in the developers' fixed order of pieces.</summary>
    int m_cheat_index;

    /// <summary>One entry for each piece of the stage.</summary>
    public List<PazzleBlockLotData> List => m_list;

    public List<PazzleBlockLotData> ListSub => m_list_sub;

    protected override void OnCreate() => m_time = SceneObject.Find<PazzleTime>();

    protected override void OnFixedStep()
    {
        if (m_time == null || !m_time.IsBusy(false, true))
            return;
        if (m_invalid_check)
            StepInvalid();
        if (m_sub_time > 0 && (m_sub_time -= Clock.FixedDelta) <= kx_ManageFps.TimeTolerance)
        {
            m_sub_time = 0;
            Once.Run(ref m_callback_sub);
        }
    }

    public void Setup(PazzleMissionData mission)
    {
        m_list.Clear();
        foreach (int chara in mission.CharaTypeArray is { Length: > 0 } array ? array : [0, 1, 2])
            m_list.Add(new PazzleBlockLotData(chara, Weight));
        UpdateLotTotal();
        ReadPatterns();
    }

    public int GetLotCount() => m_list.Count;

    public int GetLotSubCount() => m_list_sub.Count;

    public PazzleBlockLotData? GetLotData(int index) => index < m_list.Count ? m_list[index] : null;

    /// <summary>The piece for a cell. The entry belongs to the lottery.</summary>
    public PazzleBlockLotData LotBlock(int px, int py)
    {
        int cell = py * PazzleBlockPatternData.LINE_X + px;
        if (m_pattern != null && cell < m_pattern.Array.Length && m_list.Count > 0)
            return m_list[kx_u.Repeat(m_pattern.Array[cell] + (m_pattern.Fix ? 0 : m_pattern_type), 0, m_list.Count - 1)];
        return IsBusySub() ? LotBlockList(m_list_sub, m_lot_total_sub) : LotBlockList(m_list, m_lot_total);
    }

    public PazzleBlockLotData LotBlockList(List<PazzleBlockLotData> list, int total)
    {
        if (total > 0)
        {
            int rest = kx_u.Rand(0, total - 1);
            foreach (var data in list)
            {
                if (data.InvalidSec <= 0 && (rest -= data.Lot) < 0)
                    return data;
            }
        }
        return new PazzleBlockLotData(0, 0);
    }

    /// <summary>For developers: always the same first pieces.</summary>
    public PazzleBlockLotData LotBlockCheat() => m_cheat_index < cheats.Length
        ? m_list[kx_u.Repeat(cheats[m_cheat_index++], 0, m_list.Count - 1)]
        : LotBlock(0, 0);

    /// <summary>Excludes some pieces of the stage for a while.</summary>
    public void SetLotInvalid(int count, float sec, Action? func)
    {
        foreach (var data in m_list)
        {
            data.InvalidSec = 0;
            if (data.InvalidEndCallback != func)
                Once.Run(ref data.InvalidEndCallback);
        }
        for (; count > 0 && FindValid() is { } data; count--)
            (data.InvalidSec, data.InvalidEndCallback) = (sec, func);
        UpdateLotTotal();
    }

    /// <summary>Lets only these characters come for a while. 0 is an empty place.</summary>
    public void SetupSubList(int[] chara_array, float sec, Action? func)
    {
        if (m_callback_sub != func)
            m_callback_sub?.Invoke();
        m_list_sub.Clear();
        foreach (int chara in chara_array)
        {
            if (chara > 0)
                m_list_sub.Add(new PazzleBlockLotData(chara, Weight));
        }
        m_lot_total_sub = m_list_sub.Count * Weight;
        if (m_list_sub.Count > 0)
            (m_sub_time, m_callback_sub) = (sec, func);
    }

    public bool IsBusySub() => m_sub_time > 0;

    public void ActiveBlockPattern(int id)
    {
        var pattern = m_list_pat.Find(pattern => pattern.Id == id);
        if (pattern == null)
            return;
        m_pattern = pattern;
        if (!pattern.Fix)
            m_pattern_type = kx_u.Rand(0, m_list.Count - 1);
    }

    public void DisableBlockPattern() => m_pattern = null;

    public void UpdateLotTotal()
    {
        m_lot_total = 0;
        m_invalid_check = false;
        foreach (var data in m_list)
        {
            if (data.InvalidSec != 0)
                m_invalid_check = true;
            else
                m_lot_total += data.Lot;
        }
        if (m_lot_total == 0 && m_list.Find(static data => data.Lot > 0) is { } first)
        {
            first.InvalidSec = 0;
            m_lot_total = first.Lot;
        }
    }

    void StepInvalid()
    {
        bool ended = false;
        foreach (var data in m_list)
        {
            if (data.InvalidSec <= 0 || (data.InvalidSec -= Clock.FixedDelta) > kx_ManageFps.TimeTolerance)
                continue;
            data.InvalidSec = 0;
            Once.Run(ref data.InvalidEndCallback);
            ended = true;
        }
        if (ended)
            UpdateLotTotal();
    }

    PazzleBlockLotData? FindValid()
    {
        int start = kx_u.Rand(0, m_list.Count - 1);
        for (int i = 0; i < m_list.Count; i++)
        {
            var data = m_list[(start + i) % m_list.Count];
            if (data.Lot > 0 && data.InvalidSec <= 0)
                return data;
        }
        return null;
    }

    void ReadPatterns()
    {
        m_list_pat.Clear();
        var csv = new kx_ParserCsv();
        if (!csv.ReadCsv("Csv/BlockPattern"))
            return;
        for (int y = 0; y < csv.GetSizeY(); y++)
        {
            if (csv.GetString(0, y) != "ID")
                continue;
            var pattern = new PazzleBlockPatternData { Id = csv.GetInt(1, y), Fix = csv.GetInt(4, y) == 1 };
            for (int i = 0; i < pattern.Array.Length; i++)
                pattern.Array[i] = csv.GetInt(i % PazzleBlockPatternData.LINE_X, y + 1 + i / PazzleBlockPatternData.LINE_X);
            m_list_pat.Add(pattern);
            y += PazzleBlockPatternData.LINE_Y;
        }
    }
}
