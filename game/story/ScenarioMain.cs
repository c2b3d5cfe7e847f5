using System.Collections;
using net;
using static Velmira.ScenarioData;

namespace Velmira;

/// <summary>
/// The menu of the scenarios and their chapters. A chapter that was read comes back here: the menu leads on to the stage
/// that the chapter has asked for.
/// </summary>
public class ScenarioMain : ScreenMain
{
    /// <summary>The panels; one is shown at a time.</summary>
    public enum ModeT
    {
        ScenarioSelect,
        ChapterSelect,
    }

    public static bool MoveFromHome = true;

    /// <summary>A chapter was read.</summary>
    public static bool MoveFromNovel;

    /// <summary>Opens the scenario of <see cref="FromStoryScenarioId"/>.</summary>
    public static bool MoveFromStory;

    public static string FromStoryScenarioId = "";

    /// <summary>The stage that follows the chapter, and where the story goes on after it and after giving it up.</summary>
    public static string GoPazzleStageId = "", GoPazzleClearScenario = "", GoPazzleNoClearScenario = "";

    /// <summary>The chosen scenario and chapter, by their places in the lists.</summary>
    public static int SelectScenarioNo, SelectChapterNo;

    public static MasterScenarioChapter? SelectMasterChapter;

    public Picture Bg;

    public SceneObject ScenariosTitle, ChaptersTitle;

    /// <summary>Sits below the chapters, or on an empty shelf; scenarios would only half cover it.</summary>
    public SceneObject Reader;

    /// <summary>Seconds for the curtain to come, to hold and to leave.</summary>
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

    // How the menu opens

    IEnumerator StartScene()
    {
        if (MoveFromNovel)
        {
            MoveFromNovel = false;
            yield return ReturnFromNovel();
            yield break;
        }
        bool isFound = false;
        if (MoveFromStory)
        {
            MoveFromStory = false;
            int no = Data.ScenarioList.FindIndex(static scenario => scenario.ScenarioId == FromStoryScenarioId);
            isFound = no >= 0;
            SelectScenarioNo = Math.Max(no, 0);
        }
        else if (MoveFromHome)
        {
            MoveFromHome = false;
            CommonVoice.PlayNavi(4);
        }
        ShowPanel(isFound ? ModeT.ChapterSelect : ModeT.ScenarioSelect);
        yield return FadeInWithBars();
        busy = false;
    }

    /// <summary>Uncovers the menu. The bars, too, take taps only when it is seen.</summary>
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
        yield return FadeInWithBars();
        if (stage != null)
        {
            // The entrance of a stage that belongs to a story has no way back.
            yield return StaminaDialog.Show(stage, Ads_Manager);
            if (NullScene.IsMoving)
                yield break;
            if (StaminaDialog.HasEnoughStamina(stage))
            {
                Exit(GoPazzle);
                yield break;
            }
        }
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

    // The panels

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
        Reader.SetActive(mode == ModeT.ChapterSelect || Data.ScenarioList.Count == 0);
        if (mode == ModeT.ScenarioSelect)
            ScenarioSelect.MakeHud(Data.ScenarioList);
        else
            ChapterSelect.MakeHud(Scenario);
        Bars.Open();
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

    // Buttons

    public void OnClickScenarioButton(SceneObject banner)
    {
        if (!TryPress("SE_OK"))
            return;
        SelectScenarioNo = banner.Index;
        StartRoutine(SwitchPanel(ModeT.ChapterSelect));
    }

    public void OnClickChapterButton(SceneObject banner)
    {
        var chapter = Scenario.Chapter[banner.Index];
        if (chapter.State == ChapterState.Closed || !TryPress("SE_OK"))
            return;
        SelectChapterNo = banner.Index;
        SelectMasterChapter = chapter.MasterChapter;
        kx_uo.GetSound().StopBgm();
        StartRoutine(ExitAfterDelay(GoAdv));
    }

    public void OnClickLiveBanner()
    {
        if (TryPress("SE_OK"))
            StartRoutine(ExitAfterDelay(GoStory));
    }

    public void OnClickBackButton()
    {
        if (!TryPress("SE_CANCEL"))
            return;
        if (Mode == ModeT.ChapterSelect)
            StartRoutine(SwitchPanel(ModeT.ScenarioSelect));
        else
            Exit(static () => NullScene.MoveNextRootScene("Home"));
    }

    /// <summary>False while something else goes on.</summary>
    bool TryPress(string se)
    {
        if (busy)
            return false;
        Common.PlaySe(se);
        return busy = true;
    }

    IEnumerator ExitAfterDelay(Action move)
    {
        yield return Wait.Seconds(0.15f);
        Exit(move);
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
