using net;

namespace Velmira;

/// <summary>The missions, grouped by tab. Each tab shows either pictures with nine missions each, or a list.</summary>
public class MissionPanelData : Component
{
    public enum StateT
    {
        NoClear,

        /// <summary>Cleared, but the reward hasn't been received.</summary>
        Clear,

        /// <summary>Cleared, and the reward has been received.</summary>
        Receive,
    }

    /// <summary>The missions in a tab.</summary>
    public class MissionT
    {
        /// <summary>
        /// If the tab shows pictures, there is a group of nine missions for each picture. If it shows a list, there is
        /// one group with all missions.
        /// </summary>
        public List<PanelT> Panel = [];

        /// <summary>Rewards for clearing all missions in the tab.</summary>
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

        /// <summary>Whether the player has received the reward.</summary>
        public bool IsReceived => State == StateT.Receive;

        public string GetProgressText(string separator) => $"{Math.Min(NowCnt, MaxCnt):N0}{separator}{MaxCnt:N0}";
    }

    /// <summary>Indexed by <see cref="MissionPanelMain.MissionT"/>.</summary>
    public List<MissionT> MissionList = [];

    public void Init(bool daily_is_panel)
    {
        MissionList =
        [
            CreateTab(MissionPanelMain.MissionT.Beginner, hasPictures: true),
            CreateTab(MissionPanelMain.MissionT.Daily, hasPictures: daily_is_panel),
            CreateTab(MissionPanelMain.MissionT.Record, hasPictures: false),
        ];
    }

    static MissionT CreateTab(MissionPanelMain.MissionT type, bool hasPictures)
    {
        var (cells, completionRewards) = Logined.Instance.IsLogined ? ReadMissions(type) : CreateSamples();
        List<PanelT> panels;
        if (hasPictures)
            panels = [.. cells.Chunk(MissionPanelMain.CELL_MAX).Select(static part => new PanelT { Cell = [.. part] })];
        else
            panels = [new PanelT { Cell = [.. cells.OrderBy(static cell => cell.IsReceived)] }];
        return new MissionT { Panel = panels, Complete = completionRewards };
    }

    static (List<CellT> Cells, List<CellT> CompletionRewards) ReadMissions(MissionPanelMain.MissionT type)
    {
        List<CellT> cells = [], completionRewards = [];
        var rows = (WebMasterData.Instance.Master?.masterMission ?? []).Where(row => row.mission_type == (int)type);
        foreach (var row in rows.OrderByDescending(static row => row.display_order))
        {
            var cell = CreateCell(row);
            Update(cell);

            bool rewardsCompletion = row.condition_type == (int)MissionCondition.AllReceived;
            if (rewardsCompletion)
                completionRewards.Add(cell);
            else
                cells.Add(cell);
        }

        return (cells, completionRewards);
    }

    /// <summary>Creates sample missions with random states for players who aren't logged in.</summary>
    static (List<CellT> Cells, List<CellT> CompletionRewards) CreateSamples() =>
    (
        [
            .. Enumerable.Range(1, MissionPanelMain.CELL_MAX)
                .Select(static i => CreateSample($"mission_{i}", $"Do {i}", $"Do Detail {i}", 1, StateT.Receive)),
        ],
        [CreateSample("mission_comp_0", "Do Comp 1", "Do Comp 1", 10, StateT.Clear)]
    );

    static CellT CreateSample(string id, string text, string detail, int count, StateT maxState) => new()
    {
        MissionId = id, CellText = text, DetailText = detail, State = (StateT)kx_u.Rand(0, (int)maxState),
        ItemType = ItemKind.Item, ItemId = ItemIds.Stones, ItemCount = count,
    };

    static CellT CreateCell(MasterMission row) => new()
    {
        MissionId = row.id, MaxCnt = row.condition_value, CellText = row.name ?? "", DetailText = row.description,
        ItemType = row.item_type, ItemId = row.item_id, ItemCount = row.item_count,
    };

    /// <summary>Updates the state and progress of all missions without reordering them.</summary>
    public void UpdateUserData()
    {
        foreach (var mission in MissionList)
            foreach (var cell in mission.Panel.SelectMany(static panel => panel.Cell).Concat(mission.Complete))
                Update(cell);
    }

    static void Update(CellT cell)
    {
        var info = UserPrefs.Instance.User.MissionInfo.Find(info => info.missionId == cell.MissionId);
        if (info == null)
            return;
        cell.State = (StateT)info.state;
        cell.NowCnt = info.value;
    }
}
