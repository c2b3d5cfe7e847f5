using System.Collections;
using System.Globalization;
using System.Numerics;
using kxpackage;

namespace Velmira;

/// <summary>
/// The missions in three tabs. Those of a beginner and of a day lie over a picture that they uncover; the others are a
/// list. What is cleared is received when the screen opens, see MissionPanelMain.Receive.cs.
/// </summary>
public partial class MissionPanelMain : ScreenMain
{
    public enum MissionT
    {
        Beginner,
        Daily,
        Record,
        Max,
    }

    public const int CELL_MAX = 9;

    /// <summary>From one picture to the next.</summary>
    const float PANEL_OFFSET = 800;

    const string DAILY_BG_DATE = "DailyBgDate", DefaultDailyPicture = "Daily_01";
    const int Columns = 3;

    /// <inheritdoc cref="NewsMain.FromTitle"/>
    public static bool FromTitle;

    static readonly Color Grey = new(0.5f, 0.5f, 0.5f);

    public SceneObject BackButton;

    /// <summary>By mission type, like the holders of pictures and lists.</summary>
    public SceneObject[] MissionTab = [];
    public SceneObject[] MissionPanelRoot = [];
    public SceneObject[] MissionListRoot = [];

    public SceneObject MissionPanelBase;

    /// <summary>Its sprite is as large as the place of a cell.</summary>
    public SceneObject MissionCellBase;

    /// <summary>To the next and to the previous picture.</summary>
    public SceneObject MissionArrowBase;

    /// <summary>What one mission asks and gives.</summary>
    public SceneObject RewardRoot;

    readonly SceneObject[] missionRoot = new SceneObject[(int)MissionT.Max];

    /// <summary>The picture on show, by type.</summary>
    readonly int[] execPanel = new int[(int)MissionT.Max];

    int execMission;
    bool dailyIsPanel;
    bool movePanel;
    MissionPanelData missionData;

    MissionPanelData.MissionT Mission => missionData.MissionList[execMission];

    List<MissionPanelData.CellT> Cells => Mission.Panel[execPanel[execMission]].Cell;

    bool IsPanel(int type) => type == (int)MissionT.Beginner || (type == (int)MissionT.Daily && dailyIsPanel);

    public static void DeleteSaveData() => Prefs.Delete(DAILY_BG_DATE);

    protected override void OnCreate()
    {
        base.OnCreate();
        missionData = Get<MissionPanelData>();
    }

    protected override void OnStart()
    {
        RewardRoot.SetActive(false);
        ReceiveRoot.SetActive(false);
        dailyIsPanel = GameConfig.GetInt("daily_mission_panel", 0) == 1;
        missionData.Init(dailyIsPanel);
        bool beginner = IsBeginnerMission();
        if (!beginner && FromTitle)
        {
            NullScene.MoveNextRootScene("Advertise");
            return;
        }
        MakeMissions();
        if (!beginner)
            DisableBeginnerMission();

        int[] types = [.. Enumerable.Range(0, (int)MissionT.Max).Where(HasReward)];
        bool reward_exec = types.Length > 0;
        execMission = reward_exec ? types[0] : (int)(beginner ? MissionT.Beginner : MissionT.Daily);
        execPanel[execMission] = Math.Max(0, Mission.Panel.FindIndex(HasReward));
        ShowMission();
        if (reward_exec)
            MissionArrowBase.SetActive(false);
        Common.PlayBgm("MENU");
        StartRoutine(StartScene(reward_exec));
    }

    IEnumerator StartScene(bool reward_exec)
    {
        Bars.Open();
        Bars.SetButtonEnable(false);
        yield return Uncover(quick: FromTitle);
        if (reward_exec)
            yield return ReceiveRewardScene();
        Bars.SetButtonEnable(true);
        busy = false;
    }

    bool IsBeginnerMission()
    {
        var beginner = missionData.MissionList[(int)MissionT.Beginner];
        return beginner.Panel.Exists(static panel => panel.Cell.Exists(static cell => cell.State != MissionPanelData.StateT.Receive))
            || ChkCompleteMission((int)MissionT.Beginner);
    }

    // Building

    void MakeMissions()
    {
        for (int type = 0; type < missionRoot.Length; type++)
        {
            missionRoot[type] = (IsPanel(type) ? MissionPanelRoot : MissionListRoot)[type];
            if (IsPanel(type))
                MakeMissionPanel(type);
            else
                MakeMissionList(type);
        }
    }

    void MakeMissionPanel(int type)
    {
        var size = MissionCellBase.Child(0).Get<Sprite>();
        List<MissionPanelData.PanelT> panels = missionData.MissionList[type].Panel;
        for (int i = 0; i < panels.Count; i++)
        {
            var panel = MissionPanelBase.Clone();
            panel.Name = $"Panel_{i}";
            panel.SetParent(missionRoot[type]);
            panel.SetActive(true);
            SetPicture(panel, type, i);
            var places = panel.FindChild("CellRoot");
            for (int c = 0; c < panels[i].Cell.Count; c++)
            {
                if (c > 0)
                    places.Child(0).Clone().SetParent(places);
                places.Child(c).Name = $"Cell_{c}";
                places.Child(c).Position = new Vector3(size.Width * ((c % Columns) - 1), size.Height * (1 - (c / Columns)), 0);
            }
            for (int c = 0; c < panels[i].Cell.Count; c++)
                SetCell(places.Child(c), panels[i].Cell[c]);
        }
    }

    /// <summary>The cell of a mission that was received is gone: its part of the picture shows.</summary>
    static void SetCell(SceneObject cell, MissionPanelData.CellT mission)
    {
        cell.SetActive(mission.State != MissionPanelData.StateT.Receive);
        cell.Child(1).Get<Label>().Text = mission.CellText;
        cell.Child(2).Get<Label>().Text = ProgressOf(mission, " / ");
        cell.Child(3).SetActive(false);
    }

    static string ProgressOf(MissionPanelData.CellT mission, string slash) =>
        string.Create(CultureInfo.InvariantCulture, $"{Math.Min(mission.NowCnt, mission.MaxCnt)}{slash}{mission.MaxCnt}");

    void SetPicture(SceneObject panel, int type, int index)
    {
        var frame = panel.FindChild("BgRoot");
        var picture = frame.Child(0).Get<Picture>();
        if (type == (int)MissionT.Beginner)
        {
            Common.SetTexture(picture, CommonResourceLoad.LoadTextureTitle(string.Create(CultureInfo.InvariantCulture, $"Beginner_{index + 1:00}")));
            return;
        }
        string name = index == 0 ? ChooseDailyPicture() : DefaultDailyPicture;
        var texture = name == DefaultDailyPicture ? CommonResourceLoad.LoadTextureTitle(name) : CommonResourceLoad.LoadTextureGalleryArt(name);
        if (texture == null)
            return;
        picture.Texture = texture;
        picture.Height = frame.Get<Panel>().Height;
        picture.Width = texture.Width * picture.Height / texture.Height;
    }

    /// <summary>One of the player's complete pictures, another each day.</summary>
    static string ChooseDailyPicture()
    {
        string today = DateTimeHelper.JstNow().ToString("yyyy-MM-dd", CultureInfo.InvariantCulture);
        if (Prefs.GetString(DAILY_BG_DATE).Split('@') is [var day, var known] && day == today)
            return known;
        string[] pictures = [.. UserPrefs.Instance.User.GalleryInfo.Where(static picture => picture.galleryState == (int)net.PanelsState.Got)
            .Select(static picture => WebMasterData.Instance.Master?.masterGallery?.Find(row => row.id == picture.galleryId)?.image_path).OfType<string>()];
        string chosen = pictures.Length == 0 ? DefaultDailyPicture : pictures[kx_u.Rand(0, pictures.Length - 1)];
        Prefs.Set(DAILY_BG_DATE, $"{today}@{chosen}");
        Prefs.Save();
        return chosen;
    }

    void MakeMissionList(int type)
    {
        var grid = missionRoot[type].FindChild("Grid").Get<Grid>();
        var place = grid.Self.Position;
        ScrollViewGrid.Fill(grid, missionRoot[type].FindChild("Camera").Get<UiCamera>(), missionData.MissionList[type].Panel[0].Cell, SetRow);
        grid.Self.Position = place;
    }

    static void SetRow(SceneObject row, MissionPanelData.CellT mission)
    {
        Common.SetIconAtlas(row.Child(1).Get<Sprite>(), mission.ItemType, mission.ItemId);
        row.Child(2).Get<Label>().Text = WebMasterData.Instance.GetRewardName(mission.ItemType, mission.ItemId)
            + (mission.ItemType == ItemKind.Card && mission.ItemCount == 1 ? "" : string.Create(CultureInfo.InvariantCulture, $" × {mission.ItemCount}"));
        row.Child(3).Get<Label>().Text = mission.CellText.Replace("\n", "");
        row.Child(4).Get<Label>().Text = ProgressOf(mission, "/");
        row.Child(5).SetActive(false);
        if (mission.State != MissionPanelData.StateT.Receive)
            return;
        SetReceived(row);
        row.Child(5).Child(0).Get<TweenScale>().Enabled = false;
        row.Child(5).Child(0).Scale = Vector3.One;
    }

    /// <summary>Turns grey and has its mark stamped on.</summary>
    static void SetReceived(SceneObject row)
    {
        row.Child(0).Get<Sprite>().Color = row.Child(1).Get<Sprite>().Color = row.Child(2).Get<Label>().Color = Grey;
        row.Child(5).SetActive(true);
    }

    /// <summary>The other tabs close up.</summary>
    void DisableBeginnerMission()
    {
        MissionTab[2].Position = MissionTab[1].Position;
        MissionTab[1].Position = MissionTab[0].Position;
        MissionTab[0].SetActive(false);
    }

    // Tabs and pictures

    void ShowMission()
    {
        for (int type = 0; type < missionRoot.Length; type++)
        {
            MissionTab[type].FindChild("Frame").SetActive(type == execMission);
            missionRoot[type].SetActive(type == execMission);
        }
        if (IsPanel(execMission))
            for (int i = 0; i < missionRoot[execMission].ChildCount; i++)
                missionRoot[execMission].Child(i).Position = new Vector3(PANEL_OFFSET * (i - execPanel[execMission]), 0, 0);
        ShowArrows();
    }

    void ShowArrows()
    {
        MissionArrowBase.SetActive(true);
        MissionArrowBase.Child(0).SetActive(execPanel[execMission] + 1 < Mission.Panel.Count);
        MissionArrowBase.Child(1).SetActive(execPanel[execMission] > 0);
    }

    public void OnClickTabBeginner() => Select(MissionT.Beginner);

    public void OnClickTabDaily() => Select(MissionT.Daily);

    public void OnClickTabRecord() => Select(MissionT.Record);

    void Select(MissionT type)
    {
        if (busy || movePanel || execMission == (int)type)
            return;
        Common.PlaySe("SE_TAP");
        execMission = (int)type;
        ShowMission();
    }

    public void OnClickRightArrow() => Turn(1);

    public void OnClickLeftArrow() => Turn(-1);

    void Turn(int panels)
    {
        int next = execPanel[execMission] + panels;
        if (!busy && !movePanel && next >= 0 && next < Mission.Panel.Count)
            StartRoutine(MovePanel(panels));
    }

    IEnumerator MovePanel(int panels)
    {
        execPanel[execMission] += panels;
        Common.PlaySe("SE_NEXT");
        movePanel = true;
        foreach (var panel in missionRoot[execMission].Children)
        {
            var slide = panel.Get<TweenPosition>();
            slide.From = panel.Position;
            slide.To = panel.Position - new Vector3(PANEL_OFFSET * panels, 0, 0);
            slide.Restart();
        }
        while (movePanel)
            yield return null;
        if (!busy)
            ShowArrows();
    }

    public void OnFinishMoveMissionPanel() => movePanel = false;

    // One mission

    public void OnClickCell(SceneObject cell)
    {
        if (busy || movePanel)
            return;
        Common.PlaySe("SE_OPEN");
        var mission = Cells[cell.Index];
        var frame = RewardRoot.FindChild("Frame");
        Common.SetIconAtlas(frame.Child(0).Get<Sprite>(), mission.ItemType, mission.ItemId);
        frame.Child(1).Get<Label>().Text = RewardOf(mission);
        frame.Child(2).Get<Label>().Text = mission.DetailText;
        frame.Child(3).Get<Label>().Text = ProgressOf(mission, " / ");
        RewardRoot.SetActive(true);
    }

    static string RewardOf(MissionPanelData.CellT mission) => CharacterCardData.GetCardNameCR(mission.ItemType == ItemKind.Card ? ItemKind.Card : ItemKind.Item,
        WebMasterData.Instance.GetRewardName(mission.ItemType, mission.ItemId), mission.ItemCount);

    public void OnClickRewardClose()
    {
        if (busy || movePanel)
            return;
        Common.PlaySe("SE_CANCEL");
        RewardRoot.SetActive(false);
    }

    public void OnClickBackButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_CANCEL");
        Exit(static () => NullScene.MoveNextRootScene("Home"), quick: FromTitle);
    }
}
