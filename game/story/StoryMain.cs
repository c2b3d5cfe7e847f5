using System.Collections;
using kxpackage;
using net;
using static Velmira.StoryScenarioData;

namespace Velmira;

/// <summary>
/// The story screen: a map of episodes, their stages, and a panel for each kind of event. This file has what others leave
/// here, how the screen opens, and its panels; the buttons are in StoryMain.Buttons.cs, the way into a stage in
/// StoryMain.Stage.cs.
/// </summary>
public partial class StoryMain : ScreenMain
{
    /// <summary>The panels; one is shown at a time.</summary>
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

    /// <summary>Opens the event of <see cref="FromHomeEventId"/>.</summary>
    public static bool FromHomeEvent;

    public static string FromHomeEventId = "";

    /// <summary>That event was chosen in the scenario menu.</summary>
    public static bool FromScenarioSelect;

    /// <summary>The player turned back at the entrance of the chosen stage.</summary>
    public static bool ReturnPazzleEntrance;

    /// <summary>The player has played the chosen stage.</summary>
    public static bool ReturnPazzle;

    /// <summary>The chosen stage, by its category, episode and id.</summary>
    public static int SelectCategory, SelectEpisodeId;

    public static string SelectStageId = "";

    /// <summary>The navigator has greeted since the screen was entered through its tab.</summary>
    public static bool OnceInStory;

    public Picture Bg;

    /// <summary>The panels in the order of <see cref="ModeT"/>; the last one shows every web page.</summary>
    public StoryPanel[] Panels = [];

    /// <summary>Titles of the screen: over all episodes, over the stages of one, and over an event.</summary>
    public SceneObject EpisodesTitle, StagesTitle, EventTitle;

    public SceneObject BackButton;

    /// <summary>Leads to the scenario of an event.</summary>
    public SceneObject ScenarioBanner;

    public Picture ScenarioPicture;

    /// <summary>Seconds for the curtain to come, to hold and to leave.</summary>
    public float[] SceneFadeTime = [];

    public SceneObject RewardAdsButton;
    public AdsManager Ads_Manager;

    int selectScenarioNo;

    /// <summary>The scenario that belongs to the event shown.</summary>
    MasterScenario? masterScenario;

    public ModeT Mode { get; private set; }

    public StoryScenarioData Data { get; private set; }

    /// <summary>The chosen episode.</summary>
    public EpisodeInfoT Episode => Data.EpisodeList[selectScenarioNo];

    /// <summary>The time until a date of the tables, in its largest unit: 3日, 5時間, 20分.</summary>
    public static string GetLeftTime(string date)
    {
        var left = DateTimeHelper.ConvertStringDate(date) - DateTimeHelper.JstNow();
        return left.Days != 0 ? $"{left.Days}日" : left.Hours != 0 ? $"{left.Hours}時間" : $"{left.Minutes + 1}分";
    }

    /// <summary>Decides what the next visit opens: an event, or the list of episodes.</summary>
    /// <param name="fromScenarioMenu">The event was chosen in the scenario menu.</param>
    public static void SetStartEvent(string? eventId, bool fromScenarioMenu = false)
    {
        (FromHomeEvent, FromHomeEventId, FromScenarioSelect) = (eventId != null, eventId ?? "", fromScenarioMenu);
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
        if (UserPrefs.Instance.User.Resource.stamina > GameConfig.GetInt("ad_condition_stamina", int.MaxValue))
            RewardAdsButton.SetActive(false);
        Common.SetTexture(Bg, CommonResourceLoad.LoadTextureTitle("TTL_bg"));
        StartRoutine(StartScene());
    }

    // How the screen opens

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
            CommonVoice.PlayNavi(12);
            OnceInStory = true;
        }
        busy = false;
    }

    /// <summary>Back to the list with the chosen stage; after a play to the event itself.</summary>
    IEnumerator ReopenStage()
    {
        int no = Data.EpisodeList.FindIndex(static episode => episode.Category == SelectCategory && episode.EpisodeId == SelectEpisodeId
            && episode.Chapter.Exists(static chapter => chapter.Stage.id == SelectStageId));
        if (no < 0)
            yield break;
        selectScenarioNo = no;
        var panel = GetPanelMode(Episode);
        yield return OpenBeforeFadeIn(ReturnPazzle ? panel : GetStageListMode(panel));
        ReturnPazzleEntrance = ReturnPazzle = false;
    }

    IEnumerator OpenHomeEvent()
    {
        if (FromScenarioSelect)
            FromHomeEvent = false;
        int no = Data.EpisodeList.FindIndex(static episode => episode.Event.id != "" && episode.Event.id == FromHomeEventId);
        if (no < 0)
            yield break;
        selectScenarioNo = no;
        yield return OpenBeforeFadeIn(GetPanelMode(Episode));
    }

    /// <summary>While the server is asked for places the player sees the screen, and what may go wrong.</summary>
    IEnumerator OpenBeforeFadeIn(ModeT panel)
    {
        if (HasRanking(panel))
        {
            ShowOnly(null);
            kx_uo.FadeIn();
            yield return FetchRanking();
        }
        ShowPanel(panel);
    }

    // The panels

    static ModeT GetPanelMode(EpisodeInfoT episode) => episode.Category != StageCategory.Event ? ModeT.ChapterSelect : episode.Event.active_flag switch
    {
        EventKind.Ranking => ModeT.EventRanking,
        EventKind.Songs => ModeT.EventSndCollection,
        EventKind.ScoreAttack or EventKind.Gathering => ModeT.EventScoreAttack,
        EventKind.Ornaments => ModeT.EventCollection,
        _ => ModeT.EventDetail,
    };

    /// <summary>The list of an event's stages; the event's own panel when there is none.</summary>
    ModeT GetStageListMode(ModeT panel) => panel switch
    {
        ModeT.EventDetail => ModeT.EventDifficulty,
        ModeT.EventScoreAttack when Episode.Chapter.Count > 1 => ModeT.EventScoreAttackRankingDifficulty,
        _ => panel,
    };

    static bool HasRanking(ModeT panel) => panel is ModeT.EventScoreAttack or ModeT.EventScoreAttackRankingDifficulty;

    /// <summary>Where the way back from a panel leads.</summary>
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

    StoryPanel GetPanel(ModeT mode) => Panels[Math.Min((int)mode, Panels.Length - 1)];

    /// <summary>Shows a panel at once, filled for the chosen episode.</summary>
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

    void ShowOnly(StoryPanel? shown)
    {
        foreach (var panel in Panels)
            panel.SetEnable(panel == shown);
    }

    /// <summary>Shows what belongs around the panel.</summary>
    void SetObjs()
    {
        bool isEvent = Mode is ModeT.EventDetail or ModeT.EventRanking or ModeT.EventSndCollection or ModeT.EventScoreAttack or ModeT.EventCollection;
        EpisodesTitle.SetActive(Mode == ModeT.ScenarioSelect);
        StagesTitle.SetActive(Mode is ModeT.ChapterSelect or ModeT.EventDifficulty or ModeT.EventScoreAttackRankingDifficulty);
        EventTitle.SetActive(isEvent);
        bool isFullScreen = Mode is ModeT.EventRankingDetail or ModeT.EventScoreAttackRanking or >= ModeT.EventCollectionDetail;
        BackButton.SetActive(!isFullScreen);
        if (isFullScreen)
            Bars.Close();
        else
            Bars.Open();
        masterScenario = isEvent ? WebMasterData.Instance.Master?.masterScenario?.Find(row => row.event_id == Episode.Event.id) : null;
        ScenarioBanner.SetActive(masterScenario != null);
        if (masterScenario != null)
            ScenarioPicture.Texture = CommonResourceLoad.LoadTextureBanner(masterScenario.image_path);
    }

    /// <summary>Waits for the places of the chosen event, of which there are none before it opens.</summary>
    IEnumerator FetchRanking()
    {
        if (HomeEvent.GetEventTimeRange(Episode.Event) <= HomeEvent.TimeRangeT.Announce)
            yield break;
        Data.FetchRanking(Episode.Event);
        while (!Data.RankingReady)
            yield return null;
    }

    /// <summary>Changes the panel behind the curtain, then takes taps again.</summary>
    IEnumerator SwitchPanel(ModeT mode)
    {
        var curtain = CommonSceneChangeFade.Instance;
        curtain.StartMove(SceneFadeTime[0], SceneFadeTime[1], SceneFadeTime[2], null);
        while (!curtain.IsCenterStop)
            yield return null;
        ShowPanel(mode);
        busy = false;
    }
}
