using System.Collections;
using kxpackage;
using net;
using static Velmira.StoryScenarioData;

namespace Velmira;

/// <summary>
/// The story screen, with the episode list, the stage lists and a panel for each kind of event. StoryMain.Buttons.cs
/// handles the buttons, and StoryMain.Stage.cs checks whether a stage can be entered.
/// </summary>
public partial class StoryMain : ScreenMain
{
    public enum ModeT
    {
        ScenarioSelect,
        ChapterSelect,
        EventDetail,
        EventDifficulty,
        EventRanking,
        EventRankingDetail,
        EventSndCollection,
        EventScoreAttack,
        EventScoreAttackRanking,
        EventScoreAttackRankingDifficulty,
        EventCollection,
        EventCollectionDetail,
        SndCollectionDetail,
        SndCollectionRule,
        ScoreAttackReward,
        ScoreAttackRule,
        CollectionRule,
    }

    const int GreetingVoice = 12;

    /// <summary>Whether to open the event <see cref="FromHomeEventId"/>.</summary>
    public static bool FromHomeEvent;

    public static string FromHomeEventId = "";

    /// <summary>Whether <see cref="FromHomeEventId"/> was selected in the scenario menu.</summary>
    public static bool FromScenarioSelect;

    /// <summary>Whether the player has left the stage entrance without playing.</summary>
    public static bool ReturnPazzleEntrance;

    /// <summary>Whether the player has just played the selected stage.</summary>
    public static bool ReturnPazzle;

    public static int SelectCategory, SelectEpisodeId;

    public static string SelectStageId = "";

    /// <summary>
    /// Whether the navigator has already greeted the player. Reset when the player opens the screen from the footer.
    /// </summary>
    public static bool OnceInStory;

    public Picture Bg;

    /// <summary>Panels in the order of <see cref="ModeT"/>. The last one is used for all web pages.</summary>
    public StoryPanel[] Panels = [];

    /// <summary>Titles of the episode list, the stage lists and the event panels.</summary>
    public SceneObject EpisodesTitle, StagesTitle, EventTitle;

    public SceneObject BackButton;

    /// <summary>Opens the scenario related to the event.</summary>
    public SceneObject ScenarioBanner;

    public Picture ScenarioPicture;

    /// <summary>Durations of the panel transition in seconds: fade-in, hold and fade-out.</summary>
    public float[] SceneFadeTime = [];

    public SceneObject RewardAdsButton;
    public AdsManager Ads_Manager;

    int selectScenarioNo;

    /// <summary>The scenario related to the current event, or null.</summary>
    MasterScenario? masterScenario;

    public ModeT Mode { get; private set; }

    public StoryScenarioData Data { get; private set; }

    /// <summary>Index of the selected episode. 0 if the player hasn't selected one yet.</summary>
    public int EpisodeIndex => selectScenarioNo;

    /// <summary>The selected episode.</summary>
    public EpisodeInfoT Episode => Data.EpisodeList[selectScenarioNo];

    /// <summary>Returns the time until a date in days, hours or minutes, such as 3日, 5時間 or 20分.</summary>
    /// <param name="date">Date from the master data.</param>
    public static string GetLeftTime(string date)
    {
        var left = DateTimeHelper.ConvertStringDate(date) - DateTimeHelper.JstNow();
        if (left.Days != 0)
            return $"{left.Days}日";
        if (left.Hours != 0)
            return $"{left.Hours}時間";
        return $"{left.Minutes + 1}分";
    }

    /// <summary>Sets the event that the story screen shows when it next opens. Null shows the episode list.</summary>
    /// <param name="fromScenarioMenu">Whether the player selected the event in the scenario menu.</param>
    public static void SetStartEvent(string? eventId, bool fromScenarioMenu = false)
    {
        FromHomeEvent = eventId != null;
        FromHomeEventId = eventId ?? "";
        FromScenarioSelect = fromScenarioMenu;
        ReturnPazzleEntrance = ReturnPazzle = false;
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        Data = Get<StoryScenarioData>();
        foreach (var panel in Panels)
            panel.Main = this;
    }

    protected override void OnStart()
    {
        Common.PlayBgm("MENU");
        int maxStaminaForAds = GameConfig.GetInt("ad_condition_stamina", int.MaxValue);
        if (UserPrefs.Instance.User.Resource.stamina > maxStaminaForAds)
            RewardAdsButton.SetActive(false);
        Common.SetTexture(Bg, CommonResourceLoad.LoadTextureTitle("TTL_bg"));
        StartRoutine(StartScene());
    }

    // Opening the screen

    IEnumerator StartScene()
    {
        ShowPanel(ModeT.ScenarioSelect);
        if (ReturnPazzleEntrance || ReturnPazzle)
            yield return ReopenStage();
        else if (FromHomeEvent)
            yield return OpenHomeEvent();

        yield return FadeFromBlack();

        if (!OnceInStory && !FromHomeEvent)
        {
            CommonVoice.PlayNavi(GreetingVoice);
            OnceInStory = true;
        }

        busy = false;
    }

    /// <summary>
    /// Reopens the list that contains the selected stage. If the player has just played an event stage, opens the
    /// event's main panel instead.
    /// </summary>
    IEnumerator ReopenStage()
    {
        int index = Data.EpisodeList.FindIndex(IsSelectedEpisode);
        if (index < 0)
            yield break;

        selectScenarioNo = index;
        var mainPanel = GetPanelMode(Episode);
        bool hasPlayedStage = ReturnPazzle;
        yield return OpenFirstPanel(hasPlayedStage ? mainPanel : GetStageListMode(mainPanel));
        ReturnPazzleEntrance = ReturnPazzle = false;
    }

    /// <summary>Returns whether the episode contains the selected stage.</summary>
    static bool IsSelectedEpisode(EpisodeInfoT episode) => episode.Category == SelectCategory
        && episode.EpisodeId == SelectEpisodeId && episode.Chapter.Exists(static chapter => chapter.Stage.id == SelectStageId);

    IEnumerator OpenHomeEvent()
    {
        // If the player came from the scenario menu, the back button opens the episode list, not the home screen.
        FromHomeEvent = !FromScenarioSelect;

        int index = Data.EpisodeList.FindIndex(static episode => episode.Event.id != "" && episode.Event.id == FromHomeEventId);
        if (index < 0)
            yield break;

        selectScenarioNo = index;
        yield return OpenFirstPanel(GetPanelMode(Episode));
    }

    /// <summary>
    /// Opens a panel while the screen is still black. If the panel needs a ranking, fades in without a panel first, so
    /// that connection errors are visible.
    /// </summary>
    IEnumerator OpenFirstPanel(ModeT panel)
    {
        if (HasRanking(panel))
        {
            ShowOnly(visiblePanel: null);
            kx_uo.FadeIn();
            yield return FetchRanking();
        }

        ShowPanel(panel);
    }

    // Panels

    static ModeT GetPanelMode(EpisodeInfoT episode)
    {
        if (episode.Category != StageCategory.Event)
            return ModeT.ChapterSelect;

        return episode.Event.active_flag switch
        {
            EventKind.Ranking => ModeT.EventRanking,
            EventKind.Songs => ModeT.EventSndCollection,
            EventKind.ScoreAttack or EventKind.Gathering => ModeT.EventScoreAttack,
            EventKind.Ornaments => ModeT.EventCollection,
            _ => ModeT.EventDetail,
        };
    }

    /// <summary>Returns the stage list of an event panel, or the panel itself if the event has no list.</summary>
    ModeT GetStageListMode(ModeT panel) => panel switch
    {
        ModeT.EventDetail => ModeT.EventDifficulty,
        ModeT.EventScoreAttack when Episode.HasSeveralUnlockedStages => ModeT.EventScoreAttackRankingDifficulty,
        _ => panel,
    };

    static bool HasRanking(ModeT panel) => panel is ModeT.EventScoreAttack or ModeT.EventScoreAttackRankingDifficulty;

    static bool IsFullScreen(ModeT panel) => panel is ModeT.EventRankingDetail or ModeT.EventScoreAttackRanking
        or ModeT.EventCollectionDetail or ModeT.SndCollectionDetail or ModeT.SndCollectionRule
        or ModeT.ScoreAttackReward or ModeT.ScoreAttackRule or ModeT.CollectionRule;

    /// <summary>Returns the panel that the back button opens.</summary>
    static ModeT GetParentMode(ModeT panel) => panel switch
    {
        ModeT.EventDifficulty => ModeT.EventDetail,
        ModeT.EventRankingDetail => ModeT.EventRanking,
        ModeT.SndCollectionDetail or ModeT.SndCollectionRule => ModeT.EventSndCollection,
        ModeT.EventScoreAttackRanking or ModeT.EventScoreAttackRankingDifficulty or ModeT.ScoreAttackReward or ModeT.ScoreAttackRule =>
            ModeT.EventScoreAttack,
        ModeT.EventCollectionDetail or ModeT.CollectionRule => ModeT.EventCollection,
        _ => ModeT.ScenarioSelect,
    };

    StoryPanel GetPanel(ModeT mode)
    {
        // The last modes are web pages, which share the last panel.
        int index = Math.Min((int)mode, Panels.Length - 1);
        return Panels[index];
    }

    /// <summary>Shows a panel and fills it for the selected episode.</summary>
    void ShowPanel(ModeT mode)
    {
        Mode = mode;
        if (mode == ModeT.ScenarioSelect)
            Data.Init();

        var panel = GetPanel(mode);
        ShowOnly(panel);
        SetObjs();
        panel.MakeHud();
    }

    void ShowOnly(StoryPanel? visiblePanel)
    {
        foreach (var panel in Panels)
            panel.SetEnable(panel == visiblePanel);
    }

    /// <summary>Updates the title, back button, header and footer, and the scenario banner.</summary>
    void SetObjs()
    {
        bool isEvent = Mode is ModeT.EventDetail or ModeT.EventRanking or ModeT.EventSndCollection or ModeT.EventScoreAttack or ModeT.EventCollection;
        EpisodesTitle.SetActive(Mode == ModeT.ScenarioSelect);
        StagesTitle.SetActive(Mode is ModeT.ChapterSelect or ModeT.EventDifficulty or ModeT.EventScoreAttackRankingDifficulty);
        EventTitle.SetActive(isEvent);

        bool isFullScreen = IsFullScreen(Mode);
        BackButton.SetActive(!isFullScreen);
        if (isFullScreen)
            Bars.Close();
        else
            Bars.Open();

        SetScenarioBanner(isEvent);
    }

    void SetScenarioBanner(bool isEvent)
    {
        masterScenario = isEvent ? WebMasterData.Instance.Master?.masterScenario?.Find(row => row.event_id == Episode.Event.id) : null;
        ScenarioBanner.SetActive(masterScenario != null);
        if (masterScenario != null)
            ScenarioPicture.Texture = CommonResourceLoad.LoadTextureBanner(masterScenario.image_path);
    }

    /// <summary>If the selected event has started, requests its ranking and waits for it.</summary>
    IEnumerator FetchRanking()
    {
        bool hasStarted = HomeEvent.GetEventTimeRange(Episode.Event) is not (HomeEvent.TimeRangeT.Before or HomeEvent.TimeRangeT.Announce);
        if (!hasStarted)
            yield break;

        Data.FetchRanking(Episode.Event);
        while (!Data.IsRankingReady)
            yield return null;
    }

    /// <summary>Switches to another panel with a transition, then accepts taps again.</summary>
    IEnumerator SwitchPanel(ModeT mode)
    {
        var transition = CommonSceneChangeFade.Instance;
        transition.StartMove(in_time: SceneFadeTime[0], stop_time: SceneFadeTime[1], out_time: SceneFadeTime[2], center_stop_callback: null);
        while (!transition.IsCenterStop)
            yield return null;

        ShowPanel(mode);
        busy = false;
    }
}
