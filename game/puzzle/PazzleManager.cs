using net;

namespace Velmira;

/// <summary>Runs a stage from the opening fade-in to the result.</summary>
public partial class PazzleManager : Component
{
    /// <summary>Maximum time to wait for counters and flying items at the end of the stage, in frames.</summary>
    const int FinishTimeoutFrames = 500;

    /// <summary>File number of the dance steps. All songs share them because their tempo is the same.</summary>
    const int DanceTableNumber = 28;

    /// <summary>ID of the current stage.</summary>
    public static string StoryId = "stg_01_0001";

    /// <summary>IDs of the items chosen before the stage.</summary>
    public static List<string> SkillItem = [];

    /// <summary>Maximum number of notes on the board.</summary>
    public int BombMax = 4;

    // Initial board size in the debug panel.
    public int DefaultBlockLineX = 5, DefaultBlockLineY = 5;

    /// <summary>Minimum length of a chain.</summary>
    public int DefaultBlockEraseMin = 2;

    /// <summary>Minimum length of a chain that creates a note.</summary>
    public int DefaultBlockEraseOnpu = 5;

    public int DefaultLimitTime = 60;
    public int DefaultFeverTime = 10;
    public string BgmName = "PAZ_NORMAL";

    public SceneObject MaskNormal, MaskXmas, RootResult, RootSetup;
    public Label LabelResult, LabelRank;
    public TextInput LabelSetupBlockX, LabelSetupBlockY;

    PazzleTime time;
    PazzleData data;
    PazzleBlockRoot board;
    PazzleScore score;
    PazzleTensionGauge tensionGauge;
    PazzlePanelFront frontPanel;
    PazzlePanelInfo infoPanel;
    PazzleTelop telop;
    PazzlePause pause;
    PazzleMusicAnim dance;
    PazzleItem items;
    PazzleCutin cutin;
    PazzleCharaDeck deck;
    PazzleLog log;
    kx_SystemPad pad;
    kx_SystemSound sound;

    /// <summary>Null in tests that skip the Boot scene.</summary>
    kx_SceneManager sceneManager;

    /// <summary>Null if the puzzle scene was opened directly.</summary>
    SceneGame game;

    bool isStarting, isFinishing;
    int framesUntilTimeout;

    /// <summary>The stage's row in the master data, or null.</summary>
    public MasterStage? MasterStage { get; private set; }

    static ResponseMasterGetList? Master => WebMasterData.Instance == null ? null : WebMasterData.Instance.Master;

    /// <summary>Starts the clock, the music and the dancing. Called after the START animation.</summary>
    public void StartPazzle()
    {
        time.StartMeasure();
        board.StartGame();
        dance.Play();
        sound.PlayBgm(BgmName);
        sound.Bgm.Time = 0;
        infoPanel.ButtonPause.Enabled = true;
        score.PlayTeamBonus();
        items.PlaySkillItemAtStart();
    }

    /// <summary>Called when the time has run out.</summary>
    public void FinishGame()
    {
        board.FinishGame();
        if (telop != null)
            telop.OutFriendTelop();

        frontPanel.PlayAnim(PazzlePanelFront.AnimType.FINISH, callback: null);
        sound.PlayVoice("VO_PAZ_FINISH");
        infoPanel.ButtonPause.Enabled = false;

        isFinishing = true;
        framesUntilTimeout = FinishTimeoutFrames;
        kx_u.PRINT("Pazzle finish");
    }

    /// <summary>
    /// Passes the result to the result screen and opens it. If the tension is high enough, the rhythm game comes first.
    /// </summary>
    public void StartResult()
    {
        if (game == null)
        {
            ShowDebugResult();
            return;
        }

        var result = SceneObject.Find<SceneGameResult>();
        FillResult(result);
        result.SavePazzleResult();

        if (tensionGauge.CheckBonusMode())
        {
            // When the idols have left the stage, StartBonusScene opens the rhythm game.
            dance.PlayCharaOut();
            sound.PlayVoice("VO_BONUS_IN_0");
            sound.PlaySe("PAZ_TO_RYH");
        }
        else
        {
            sound.StopBgm();
            game.SetSceneActive("GameResult", true);
        }
    }

    /// <summary>Called when the idols have left the stage. Opens the rhythm game.</summary>
    public void StartBonusScene()
    {
        sound.StopBgm();
        game.SetSceneActive("RhythmAction", true);
    }

    /// <summary>Unloads everything that the stage has loaded.</summary>
    public void Release()
    {
        PazzleSkill.Instance.ReleasePazzle();
        cutin.Release();
        deck.Release();
        telop.Release();
        board.Release();
    }

    public void PushPause()
    {
        if (!kx_u.GetPause())
            pause.SetPause(true);
    }

    /// <summary>Returns to the screen before the stage.</summary>
    public void PushBack()
    {
        if (sceneManager != null && !sceneManager.IsBusy())
            SceneGameResult.LoadSceneBack(is_tuto: PazzleData.TutorialNum > 0, force_gall: false, force_sound_collection: false);
    }

    protected override void OnCreate()
    {
        kx_u.SetPause(false);

        time = SceneObject.Find<PazzleTime>();
        data = SceneObject.Find<PazzleData>();
        board = SceneObject.Find<PazzleBlockRoot>();
        score = SceneObject.Find<PazzleScore>();
        tensionGauge = SceneObject.Find<PazzleTensionGauge>();
        frontPanel = SceneObject.Find<PazzlePanelFront>();
        infoPanel = SceneObject.Find<PazzlePanelInfo>();
        telop = SceneObject.Find<PazzleTelop>();
        pause = SceneObject.Find<PazzlePause>();
        dance = SceneObject.Find<PazzleMusicAnim>();
        items = SceneObject.Find<PazzleItem>();
        cutin = SceneObject.Find<PazzleCutin>();
        deck = SceneObject.Find<PazzleCharaDeck>();
        log = SceneObject.Find<PazzleLog>();

        pad = kx_uo.GetPad();
        sound = kx_uo.GetSound();

        sceneManager = SceneObject.Find<kx_SceneManager>();
        game = SceneObject.Find<SceneGame>();

        MasterStage = StoryId == "" ? null : Master?.masterStage?.Find(static row => row.id == StoryId);
        IsSoundCollection = ChkSoundCollectionStage();
        IsCollection = ChkCollectionStage();
        HighScoreGatherEvent.Active = ChkHighScoreGatherStage();
        GatherEvent.Active = ChkGatherStage();
    }

    protected override void OnStart()
    {
        Resources.FreeGraphicsMemory();
        InitBoard(data.MissionData);

        telop.Init();
        telop.SetPieceAtlasAB();
        items.Init();
        tensionGauge.InitMeter();
        ApplyRules(data.MissionData);
        dance.Setup(DanceTableNumber);

        infoPanel.ButtonPause.Enabled = false;
        sound.StopBgm();
        SelectBgm();
        isStarting = true;
    }

    void InitBoard(PazzleMissionData mission)
    {
        board.RootObject.Self.PreloadHiddenChildren();
        board.LoadPieceAtlasAB();
        board.Init(mission.BlockTopY, mission.BlockLineX, mission.BlockLineY, DefaultBlockEraseMin);
        board.BlockEraseBomb = DefaultBlockEraseOnpu;
        board.SetFeverStartSec(DefaultFeverTime);

        // Collection events take place at Christmas.
        MaskNormal.SetActive(!IsCollection);
        MaskXmas.SetActive(IsCollection);
    }

    protected override void OnFrame()
    {
        // Don't let the first pieces fall until the stage is visible.
        if (game != null && game.IsLoading)
            return;

        if (Settings.Developer && !kx_u.GetPause())
            UpdateDebugButton();

        time.UpdateSub();
        board.UpdateSub();
    }

    void UpdateDebugButton()
    {
        if (DeveloperGui.Button(new Rect(520, 114, 120, 57), "ルール", Common.GetScreenFontSize(28)))
            OpenSetup();
    }

    protected override void OnLateFrame()
    {
        if (isStarting)
            UpdateStartPhase();
        else if (isFinishing)
            UpdateFinishPhase();
        else if (game == null)
            UpdateDebugResult();
    }

    /// <summary>If a developer has opened the puzzle scene directly, a tap closes it once the time is up.</summary>
    void UpdateDebugResult()
    {
        if (time.GameSec <= 0 && sceneManager != null && pad.CheckTrigger(kx_SystemPad.PAD_TAP))
            SceneGameResult.LoadSceneBack(is_tuto: false, force_gall: false, force_sound_collection: false);
    }

    void ApplyRules(PazzleMissionData mission)
    {
        score.RankScoreList = mission.ScoreArray;
        tensionGauge.Setup(mission.TensionMax, score_def: 0, mission.TensionBonusIn);
        tensionGauge.SetupCombo(mission.TensionComboSec, mission.TensionComboAdd, mission.TensionComboBoost);
        tensionGauge.SetupDown(mission.TensionDownSec, mission.TensionDownValue);
        time.Init(mission.GameSec, FinishGame);
    }

    void SelectBgm()
    {
        if (MasterStage == null)
            return;

        BgmName = PazzleData.ParseIntOrZero(MasterStage.puzzle_bgm_path) switch
        {
            1 => "PAZ_EXT_1",
            2 => "PAZ_EXT_2",
            _ => "PAZ_NORMAL",
        };
    }

    /// <summary>Waits until the board is filled and visible, then plays the START animation.</summary>
    void UpdateStartPhase()
    {
        if (board.IsBlockFall() || (game != null && kx_uo.IsFade()))
            return;
        isStarting = false;
        frontPanel.PlayAnim(PazzlePanelFront.AnimType.START, StartPazzle);
    }

    void UpdateFinishPhase()
    {
        bool isBusy = frontPanel.IsPlayAnim() || infoPanel.IsBusy() || items.HaveGetItem();
        if (isBusy)
        {
            framesUntilTimeout--;
            if (framesUntilTimeout > 0)
                return;
        }

        isFinishing = false;
        StartResult();
    }

    void FillResult(SceneGameResult result)
    {
        result.SetScore(score.Score, CharacterData.Instance.GetSelectTeam().Power);
        result.SetCoin(score.Money);
        result.SetPresent(items.GetPresentArray(), items.GetPresentNumArray());
        result.SetCollection(items.CollectionItem);
        result.SetMissionParam(PazzleSkill.Instance.UseSkillCnt, board.FeverCount, board.BornBombGoldCnt,
            board.BornBombRainbowCnt, deck.MakingCount);

        log.CalcGatherEvent();
        result.SetHighScoreGatherEvent(HighScoreGatherEvent.Active, HighScoreGatherEvent.EventId, HighScoreGatherEvent.GatherId, log.GatherEvent);
        result.SetGatherEvent(GatherEvent.Active, GatherEvent.EventId, GatherEvent.GatherId, log.GatherEvent);
    }

    void ShowDebugResult()
    {
        if (RootResult == null)
            return;

        RootResult.SetActive(true);
        int rank = score.GetRank();
        bool isCleared = rank > 0;
        LabelResult.Text = isCleared ? "CLEAR !!" : "Failed...";
        LabelResult.Color = isCleared ? new Color(1, 0.8f, 0.6f) : new Color(0.9f, 0.9f, 1);
        LabelRank.Text = new string('★', rank);
    }
}
