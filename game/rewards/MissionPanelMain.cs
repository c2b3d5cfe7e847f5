using System.Collections;
using System.Numerics;
using kxpackage;

namespace Velmira;

/// <summary>
/// The mission screen with its three tabs. Beginner missions are tiles on top of a picture. The other missions are
/// shown in lists, but the configuration can switch daily missions to pictures.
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

    /// <summary>Distance between two pictures.</summary>
    const float PANEL_OFFSET = 800;

    const string DAILY_BG_DATE = "DailyBgDate", DefaultDailyPicture = "Daily_01";

    /// <summary>
    /// Whether the screen was opened after the title screen. If so, and no beginner missions are left, the game skips
    /// to the promotions.
    /// </summary>
    public static bool FromTitle;

    // Tabs and their contents, indexed by mission type.
    public SceneObject[] MissionTab = [];
    public SceneObject[] MissionPanelRoot = [];
    public SceneObject[] MissionListRoot = [];

    public MissionPicture MissionPanelBase;

    public SceneObject MissionArrowBase, NextArrow, PreviousArrow;

    /// <summary>Hint shown if the current picture has no missions left, but one of the next ones does.</summary>
    public SceneObject MoreMissions;

    public MissionTalk Talk;

    // Details of the tapped mission.
    public PrizeDialog RewardRoot;
    public Label RewardProgress;

    readonly SceneObject[] missionRoot = new SceneObject[(int)MissionT.Max];

    /// <summary>Index of the current picture for each mission type.</summary>
    readonly int[] panelIndexes = new int[(int)MissionT.Max];

    int currentType;
    bool hasDailyPictures;
    bool isPanelMoving;
    MissionPanelData missionData;

    MissionPanelData.MissionT CurrentMission => missionData.MissionList[currentType];

    List<MissionPanelData.CellT> CurrentCells => CurrentMission.Panel[panelIndexes[currentType]].Cell;

    bool HasPictures(int type) => type == (int)MissionT.Beginner || (type == (int)MissionT.Daily && hasDailyPictures);

    public static void DeleteSaveData() => Prefs.Delete(DAILY_BG_DATE);

    protected override void OnCreate()
    {
        base.OnCreate();
        missionData = Get<MissionPanelData>();
    }

    protected override void OnStart()
    {
        RewardRoot.Self.SetActive(false);
        ReceiveRoot.SetActive(false);
        hasDailyPictures = GameConfig.IsEnabled("daily_mission_panel");
        missionData.Init(hasDailyPictures);

        bool hasBeginnerMissions = IsBeginnerMission();
        if (!hasBeginnerMissions && FromTitle)
        {
            NullScene.MoveNextRootScene("Advertise");
            return;
        }

        CreateTabs();
        if (!hasBeginnerMissions)
            DisableBeginnerMission();

        int[] typesWithRewards = [.. Enumerable.Range(0, (int)MissionT.Max).Where(HasReward)];
        bool hasRewards = typesWithRewards.Length > 0;
        if (hasRewards)
        {
            OpenTab(typesWithRewards[0]);
            MissionArrowBase.SetActive(false);
        }
        else
        {
            OpenTab((int)(hasBeginnerMissions ? MissionT.Beginner : MissionT.Daily));
        }

        Common.PlayBgm("MENU");
        StartRoutine(StartScene(hasRewards));
    }

    IEnumerator StartScene(bool hasRewards)
    {
        Bars.Open();
        Bars.SetButtonEnable(false);
        yield return FadeFromBlack(quick: FromTitle);
        if (hasRewards)
            yield return ReceiveRewardScene();

        Bars.SetButtonEnable(true);
        busy = false;
    }

    /// <summary>Returns whether the player still has beginner missions, or a reward for completing them.</summary>
    bool IsBeginnerMission()
    {
        var beginner = missionData.MissionList[(int)MissionT.Beginner];
        var cells = beginner.Panel.SelectMany(static panel => panel.Cell);
        bool isIncomplete = cells.Any(static cell => !cell.IsReceived);
        return isIncomplete || ChkCompleteMission((int)MissionT.Beginner);
    }

    // Creating the tabs

    void CreateTabs()
    {
        for (int type = 0; type < missionRoot.Length; type++)
        {
            List<MissionPanelData.PanelT> panels = missionData.MissionList[type].Panel;
            if (HasPictures(type))
            {
                missionRoot[type] = MissionPanelRoot[type];
                CreatePanels(type, panels);
            }
            else
            {
                missionRoot[type] = MissionListRoot[type];
                missionRoot[type].Get<MissionList>().Show(panels[0].Cell);
            }
        }
    }

    void CreatePanels(int type, List<MissionPanelData.PanelT> panels)
    {
        for (int i = 0; i < panels.Count; i++)
        {
            var panel = MissionPanelBase.Self.Clone();
            panel.SetParent(missionRoot[type]);
            panel.SetActive(true);
            SetPanelTexture(panel.Get<MissionPicture>(), type, i);
            panel.Get<MissionPicture>().Show(panels[i].Cell);
        }
    }

    static void SetPanelTexture(MissionPicture panel, int type, int index)
    {
        var picture = panel.Picture;
        if (type == (int)MissionT.Beginner)
        {
            Common.SetTexture(picture, CommonResourceLoad.LoadTextureTitle($"Beginner_{index + 1:00}"));
            return;
        }

        // Only the first daily picture can come from the gallery.
        string name = index == 0 ? ChooseDailyPicture() : DefaultDailyPicture;
        var texture = name == DefaultDailyPicture
            ? CommonResourceLoad.LoadTextureTitle(name)
            : CommonResourceLoad.LoadTextureGalleryArt(name);
        if (texture == null)
            return;

        // Scale the picture to the height of the frame, which clips wider pictures.
        picture.Texture = texture;
        picture.Height = panel.Frame.Height;
        picture.Width = texture.Width * picture.Height / texture.Height;
    }

    /// <summary>Returns today's picture, chosen at random from the player's completed gallery pictures.</summary>
    static string ChooseDailyPicture()
    {
        if (!Logined.Instance.IsLogined)
            return DefaultDailyPicture;

        string today = DateTimeHelper.Today;
        if (Prefs.GetString(DAILY_BG_DATE).Split('@') is [var day, var savedPicture] && day == today)
        {
            Log.Line($"Gallery SameDay SameBg={savedPicture}");
            return savedPicture;
        }

        string[] pictures = GetCompletedPictures();
        string chosen = pictures.Length == 0 ? DefaultDailyPicture : pictures[kx_u.Rand(0, pictures.Length - 1)];

        Log.Line($"Gallery New Save {today}@{chosen}");
        Prefs.Set(DAILY_BG_DATE, $"{today}@{chosen}");
        Prefs.Save();
        return chosen;
    }

    /// <summary>Returns the image paths of the gallery pictures that the player has completed.</summary>
    static string[] GetCompletedPictures()
    {
        var completed = UserPrefs.Instance.User.GalleryInfo.Where(static picture => picture.galleryState == (int)net.PanelsState.Got);
        var paths = completed.Select(static picture =>
            WebMasterData.Instance.Master?.masterGallery?.Find(row => row.id == picture.galleryId)?.image_path);
        return [.. paths.OfType<string>().Where(static path => path != "")];
    }

    /// <summary>Hides the beginner tab and moves the other tabs to the left.</summary>
    void DisableBeginnerMission()
    {
        var beginnerTab = MissionTab[(int)MissionT.Beginner];
        var dailyTab = MissionTab[(int)MissionT.Daily];
        MissionTab[(int)MissionT.Record].Position = dailyTab.Position;
        dailyTab.Position = beginnerTab.Position;
        beginnerTab.SetActive(false);
    }

    // Tabs and pictures

    /// <summary>Opens a tab and selects the first picture with a pending reward.</summary>
    void OpenTab(int type)
    {
        currentType = type;
        panelIndexes[type] = Math.Max(0, CurrentMission.Panel.FindIndex(HasReward));
        ShowCurrentTab();
    }

    void ShowCurrentTab()
    {
        for (int type = 0; type < missionRoot.Length; type++)
        {
            MissionTab[type].FindChild("Frame").SetActive(type == currentType);
            missionRoot[type].SetActive(type == currentType);
        }

        if (HasPictures(currentType))
            ArrangePanels();

        UpdateArrows();
        Talk.Show(CurrentMission);
    }

    /// <summary>Arranges the pictures in a row, with the current one in the center.</summary>
    void ArrangePanels()
    {
        var panels = missionRoot[currentType];
        for (int i = 0; i < panels.ChildCount; i++)
            panels.Child(i).Position = new Vector3(PANEL_OFFSET * (i - panelIndexes[currentType]), 0, 0);
    }

    void UpdateArrows()
    {
        MissionArrowBase.SetActive(true);
        NextArrow.SetActive(panelIndexes[currentType] + 1 < CurrentMission.Panel.Count);
        PreviousArrow.SetActive(panelIndexes[currentType] > 0);

        var nextPanels = CurrentMission.Panel.Skip(panelIndexes[currentType] + 1);
        bool isMoreToDo = nextPanels.Any(static panel => !IsFinished(panel));
        MoreMissions.SetActive(isMoreToDo && IsFinished(CurrentMission.Panel[panelIndexes[currentType]]));
    }

    static bool IsFinished(MissionPanelData.PanelT panel) => panel.Cell.TrueForAll(static cell => cell.IsReceived);

    public void OnClickTabBeginner() => Select(MissionT.Beginner);

    public void OnClickTabDaily() => Select(MissionT.Daily);

    public void OnClickTabRecord() => Select(MissionT.Record);

    void Select(MissionT type)
    {
        if (busy || isPanelMoving || currentType == (int)type)
            return;
        Common.PlaySe("SE_TAP");
        currentType = (int)type;
        ShowCurrentTab();
    }

    public void OnClickRightArrow() => ShowAdjacentPanel(1);

    public void OnClickLeftArrow() => ShowAdjacentPanel(-1);

    void ShowAdjacentPanel(int step)
    {
        if (busy || isPanelMoving)
            return;

        int target = panelIndexes[currentType] + step;
        bool exists = target >= 0 && target < CurrentMission.Panel.Count;
        if (exists)
            StartRoutine(MovePanel(step));
    }

    IEnumerator MovePanel(int step)
    {
        panelIndexes[currentType] += step;
        Common.PlaySe("SE_NEXT");
        MoreMissions.SetActive(false);
        isPanelMoving = true;

        foreach (var panel in missionRoot[currentType].Children)
        {
            var slide = panel.Get<MissionPicture>().Slide;
            slide.From = panel.Position;
            slide.To = panel.Position - new Vector3(PANEL_OFFSET * step, 0, 0);
            slide.Restart();
        }

        while (isPanelMoving)
            yield return null;

        if (!busy)
            UpdateArrows();
    }

    public void OnFinishMoveMissionPanel() => isPanelMoving = false;

    // Mission details

    public void OnClickCell(SceneObject cell)
    {
        if (busy || isPanelMoving)
            return;

        Common.PlaySe("SE_OPEN");
        var mission = CurrentCells[cell.Index];
        RewardRoot.Show(mission.ItemType, mission.ItemId, mission.ItemCount, mission.DetailText);
        RewardProgress.Text = mission.GetProgressText(" / ");
    }

    public void OnClickRewardClose()
    {
        if (busy || isPanelMoving)
            return;
        Common.PlaySe("SE_CANCEL");
        RewardRoot.Self.SetActive(false);
    }

    public void OnClickBackButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_CANCEL");
        Exit(static () => NullScene.MoveNextRootScene("Home"), quick: FromTitle);
    }
}
