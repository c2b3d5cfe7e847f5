using net;

namespace Velmira;

/// <summary>The missions as the screen shows them: pictures under nine covers each, or a list.</summary>
public class MissionPanelData : Component
{
    public enum StateT
    {
        NoClear,

        /// <summary>The reward waits.</summary>
        Clear,
        Receive,
    }

    /// <summary>A mission type.</summary>
    public class MissionT
    {
        /// <summary>A list is one panel, however long.</summary>
        public List<PanelT> Panel = [];

        /// <summary>Rewards for all missions of the type together.</summary>
        public List<CellT> Complete = [];
    }

    public class PanelT
    {
        public List<CellT> Cell = [];
    }

    public class CellT
    {
        public string MissionId = "";
        public int NowCnt, MaxCnt;
        public StateT State;
        public string CellText = "", DetailText = "";
        public int ItemType;
        public string ItemId = "";
        public int ItemCount;

        public string GetProgressText(string separator) => $"{Math.Min(NowCnt, MaxCnt):N0}{separator}{MaxCnt:N0}";
    }

    /// <summary>`condition_type` of the reward for a whole type.</summary>
    const int CompleteCondition = 10;

    /// <summary>By type.</summary>
    public List<MissionT> MissionList = [];

    public void Init(bool daily_is_panel)
    {
        MissionList = [CreateMission(MissionPanelMain.MissionT.Beginner, true), CreateMission(MissionPanelMain.MissionT.Daily, daily_is_panel),
            CreateMission(MissionPanelMain.MissionT.Record, false)];
    }

    static MissionT CreateMission(MissionPanelMain.MissionT type, bool isPanel)
    {
        var (cells, complete) = Logined.Instance.IsLogined ? ReadMissions(type) : CreateSamples();
        return new MissionT
        {
            Complete = complete,
            Panel = isPanel ? [.. cells.Chunk(MissionPanelMain.CELL_MAX).Select(static part => new PanelT { Cell = [.. part] })]
                : [new PanelT { Cell = [.. cells.OrderBy(static cell => cell.State == StateT.Receive)] }],
        };
    }

    static (List<CellT> Cells, List<CellT> Complete) ReadMissions(MissionPanelMain.MissionT type)
    {
        List<CellT> cells = [], complete = [];
        foreach (var row in (WebMasterData.Instance.Master?.masterMission ?? []).Where(row => row.mission_type == (int)type)
            .OrderByDescending(static row => row.display_order))
            (row.condition_type == CompleteCondition ? complete : cells).Add(CreateCell(row));
        foreach (var cell in cells.Concat(complete))
            Update(cell);
        return (cells, complete);
    }

    /// <summary>What a player without a login sees; chance decides what is cleared.</summary>
    static (List<CellT> Cells, List<CellT> Complete) CreateSamples() =>
        ([.. Enumerable.Range(1, MissionPanelMain.CELL_MAX).Select(static i => CreateSample($"mission_{i}", $"Do {i}", $"Do Detail {i}", 1, StateT.Receive))],
            [CreateSample("mission_comp_0", "Do Comp 1", "Do Comp 1", 10, StateT.Clear)]);

    static CellT CreateSample(string id, string text, string detail, int count, StateT maxState) => new()
    {
        MissionId = id, CellText = text, DetailText = detail, State = (StateT)kx_u.Rand(0, (int)maxState),
        ItemType = ItemKind.Item, ItemId = GachaMenuData.Jewel, ItemCount = count,
    };

    static CellT CreateCell(MasterMission row) => new()
    {
        MissionId = row.id, MaxCnt = row.condition_value, CellText = row.name ?? "", DetailText = row.description,
        ItemType = row.item_type, ItemId = row.item_id, ItemCount = row.item_count,
    };

    /// <summary>Reads states and progress anew; every mission keeps its place.</summary>
    public void UpdateUserData()
    {
        foreach (var mission in MissionList)
            foreach (var cell in mission.Panel.SelectMany(static panel => panel.Cell).Concat(mission.Complete))
                Update(cell);
    }

    static void Update(CellT cell)
    {
        if (UserPrefs.Instance.User.MissionInfo.Find(info => info.missionId == cell.MissionId) is { } info)
            (cell.State, cell.NowCnt) = ((StateT)info.state, info.value);
    }
}
