using System.Collections;
using net;
using static Velmira.ScenarioData;

namespace Velmira;

/// <summary>
/// The scenario menu. The game returns to it after each chapter. If a stage follows, the menu then opens that stage.
/// </summary>
public class ScenarioMain : ScreenMain
{
    public enum ModeT
    {
        ScenarioSelect,
        ChapterSelect,
    }

    const int GreetingVoice = 4;

    const string MascotGreeting = "お茶でものみながら、\nゆっくり読んでいってね！";

    /// <summary>Hint from the mascot for chapters that continue after a stage.</summary>
    const string StageHint = "つづきは、下の「ステージ」を\nクリアすると読めるよ！";

    /// <summary>Whether the menu was opened from the home screen. If so, the navigator greets the player.</summary>
    public static bool MoveFromHome = true;

    /// <summary>Whether the player has just read a chapter.</summary>
    public static bool MoveFromNovel;

    /// <summary>Whether to open the scenario <see cref="FromStoryScenarioId"/>.</summary>
    public static bool MoveFromStory;

    public static string FromStoryScenarioId = "";

    /// <summary>ID of the stage that follows the chapter, or "".</summary>
    public static string GoPazzleStageId = "";

    // Labels at which the story continues after a cleared or a failed stage.
    public static string GoPazzleClearScenario = "", GoPazzleNoClearScenario = "";

    // Indices of the selected scenario and chapter.
    public static int SelectScenarioNo, SelectChapterNo;

    public static MasterScenarioChapter? SelectMasterChapter;

    public Picture Bg;

    public SceneObject ScenariosTitle, ChaptersTitle;

    /// <summary>Mascot below the chapter list. Also shown if the scenario list is empty.</summary>
    public SceneObject Mascot;

    public Label MascotText;

    /// <summary>Durations of the panel transition in seconds: fade-in, hold and fade-out.</summary>
    public float[] SceneFadeTime = [];

    public AdsManager Ads_Manager;

    public ModeT Mode { get; private set; }

    public ScenarioData Data { get; private set; }

    ScenarioScenarioSelect ScenarioSelect { get; set; }

    ScenarioChapterSelect ChapterSelect { get; set; }

    ScenarioT Scenario => Data.ScenarioList[SelectScenarioNo];

    static MasterStage? StageAfterChapter => WebMasterData.Instance.Master?.masterStage?.Find(static row => row.id == GoPazzleStageId);

    protected override void OnCreate()
    {
        base.OnCreate();
        Data = Get<ScenarioData>();
        ScenarioSelect = Get<ScenarioScenarioSelect>();
        ChapterSelect = Get<ScenarioChapterSelect>();
    }

    protected override void OnStart()
    {
        Common.SetTexture(Bg, CommonResourceLoad.LoadTextureTitle("TTL_bg"));
        Common.PlayBgm("MENU");
        Data.Init();
        StartRoutine(StartScene());
    }

    // Opening the menu

    IEnumerator StartScene()
    {
        if (MoveFromNovel)
        {
            MoveFromNovel = false;
            yield return ReturnFromNovel();
            yield break;
        }

        if (MoveFromStory)
        {
            MoveFromStory = false;
            OpenScenario(FromStoryScenarioId);
        }
        else
        {
            if (MoveFromHome)
                CommonVoice.PlayNavi(GreetingVoice);
            MoveFromHome = false;

            ShowPanel(ModeT.ScenarioSelect);
        }

        yield return FadeInWithBars();
        busy = false;
    }

    /// <summary>Shows the chapters of a scenario, or the scenario list if the scenario doesn't exist.</summary>
    void OpenScenario(string id)
    {
        int index = Data.ScenarioList.FindIndex(scenario => scenario.ScenarioId == id);
        SelectScenarioNo = Math.Max(index, 0);
        ShowPanel(index >= 0 ? ModeT.ChapterSelect : ModeT.ScenarioSelect);
    }

    /// <summary>Fades in, then enables the header and footer.</summary>
    static IEnumerator FadeInWithBars()
    {
        Bars.SetButtonEnable(false);
        yield return FadeFromBlack();
        Bars.SetButtonEnable(true);
    }

    IEnumerator ReturnFromNovel()
    {
        var stage = StageAfterChapter;
        if (stage != null && StaminaDialog.HasEnoughStamina(stage))
        {
            GoPazzle();
            yield break;
        }

        ShowPanel(ModeT.ChapterSelect);
        ChapterSelect.ScrollTo(SelectChapterNo);
        if (Mode == ModeT.ChapterSelect && Scenario.Chapter[SelectChapterNo].State != ChapterState.Read)
            MascotText.Text = StageHint;
        yield return FadeInWithBars();

        if (stage == null)
            busy = false;
        else
            yield return OfferStamina(stage);
    }

    /// <summary>Offers stamina for the stage after the chapter. If the player gets enough, opens the stage.</summary>
    IEnumerator OfferStamina(MasterStage stage)
    {
        // The entrance screen has no back button after a chapter, so without stamina, the player would be stuck there.
        yield return StaminaDialog.Show(stage, Ads_Manager);
        if (NullScene.IsMoving)
            yield break;

        if (StaminaDialog.HasEnoughStamina(stage))
            Exit(GoPazzle);
        else
            busy = false;
    }

    static void GoPazzle()
    {
        PazzleEntrance.FromNovel = true;
        PazzleEntrance.StoryId = GoPazzleStageId;
        PazzleEntrance.PazzleClearScenario = GoPazzleClearScenario;
        PazzleEntrance.PazzleNoClearScenario = GoPazzleNoClearScenario;

        Bars.Close();
        NullScene.MoveNextScene("PazzleEntrance");
    }

    // Panels

    void ShowPanel(ModeT mode)
    {
        if (SelectScenarioNo >= Data.ScenarioList.Count)
            mode = ModeT.ScenarioSelect;
        Mode = mode;

        ScenarioSelect.UiRoot.SetActive(mode == ModeT.ScenarioSelect);
        ChapterSelect.UiRoot.SetActive(mode == ModeT.ChapterSelect);
        ChapterSelect.GoLiveBanner.SetActive(false);
        ScenariosTitle.SetActive(mode == ModeT.ScenarioSelect);
        ChaptersTitle.SetActive(mode == ModeT.ChapterSelect);

        bool hasScenarios = Data.ScenarioList.Count > 0;
        bool isMascotVisible = mode == ModeT.ChapterSelect || !hasScenarios;
        Mascot.SetActive(isMascotVisible);
        MascotText.Text = MascotGreeting;

        if (mode == ModeT.ScenarioSelect)
            ScenarioSelect.MakeHud(Data.ScenarioList);
        else
            ChapterSelect.MakeHud(Scenario);
        Bars.Open();
    }

    /// <summary>Switches to another panel with a transition, then accepts taps again.</summary>
    IEnumerator SwitchPanel(ModeT mode)
    {
        var transition = CommonSceneChangeFade.Instance;
        transition.StartMove(in_time: SceneFadeTime[0], stop_time: SceneFadeTime[1], out_time: SceneFadeTime[2], center_stop_callback: null);
        while (!transition.IsCenterStop)
            yield return null;

        ShowPanel(mode);
        if (mode == ModeT.ScenarioSelect)
            ScenarioSelect.ScrollTo(SelectScenarioNo);
        busy = false;
    }

    // Buttons

    public void OnClickScenarioButton(SceneObject banner)
    {
        if (!TryAcceptTap("SE_OK"))
            return;
        SelectScenarioNo = banner.Index;
        StartRoutine(SwitchPanel(ModeT.ChapterSelect));
    }

    public void OnClickChapterButton(SceneObject banner)
    {
        var chapter = Scenario.Chapter[banner.Index];
        if (chapter.State == ChapterState.Closed)
            return;
        if (!TryAcceptTap("SE_OK"))
            return;

        SelectChapterNo = banner.Index;
        SelectMasterChapter = chapter.MasterChapter;
        kx_uo.GetSound().StopBgm();
        StartRoutine(ExitAfterDelay(GoAdv));
    }

    public void OnClickLiveBanner()
    {
        if (TryAcceptTap("SE_OK"))
            StartRoutine(ExitAfterDelay(GoStory));
    }

    public void OnClickBackButton()
    {
        if (!TryAcceptTap("SE_CANCEL"))
            return;

        if (Mode == ModeT.ChapterSelect)
            StartRoutine(SwitchPanel(ModeT.ScenarioSelect));
        else
            Exit(static () => NullScene.MoveNextRootScene("Home"));
    }

    /// <summary>Blocks further taps and plays a sound. Returns false if taps are already blocked.</summary>
    bool TryAcceptTap(string sound)
    {
        if (busy)
            return false;
        Common.PlaySe(sound);
        busy = true;
        return true;
    }

    IEnumerator ExitAfterDelay(Action openScene)
    {
        yield return Wait.Seconds(TapDelay.Normal);
        Exit(openScene);
    }

    static void GoAdv()
    {
        ScenarioNovelMain.FromPazzle = false;
        CardIcon.DestroyInstance();
        NullScene.MoveNextScene("ScenarioNovel");
    }

    void GoStory()
    {
        ScenarioNovelMain.FromPazzle = false;
        StoryMain.SetStartEvent(Scenario.MasterScenario.event_id, fromScenarioMenu: true);
        NullScene.MoveNextScene("StorySelect");
    }
}
