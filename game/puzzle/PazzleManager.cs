using net;

namespace Velmira;

/// <summary>Runs a stage from the opening curtain to the hand-over to the result.</summary>
public partial class PazzleManager : Component
{
    /// <summary>Frames that the end of the play waits at most for counters and flying items.</summary>
    const int FinishWaitFrames = 500;

    /// <summary>All music of the stages has the same beat, so one table moves the idols.</summary>
    const int BeatTable = 28;

    /// <summary>The stage being played.</summary>
    public static string StoryId = "stg_01_0001";

    /// <summary>The skill items chosen at the entrance.</summary>
    public static List<string> SkillItem = [];

    /// <summary>Most note pieces on the board at once.</summary>
    public int BombMax = 4;

    /// <summary>The size of a board with which the developer's panel begins.</summary>
    public int DefaultBlockLineX = 5, DefaultBlockLineY = 5;

    /// <summary>Fewest pieces that a trace erases.</summary>
    public int DefaultBlockEraseMin = 2;

    /// <summary>From this length on a chain leaves a note piece.</summary>
    public int DefaultBlockEraseOnpu = 5;

    public int DefaultLimitTime = 60;
    public int DefaultFeverTime = 10;
    public string BgmName = "PAZ_NORMAL";

    public SceneObject MaskNormal, MaskXmas, RootResult, RootSetup;
    public Label LabelResult, LabelRank;
    public TextInput LabelSetupBlockX, LabelSetupBlockY;

    PazzleTime m_time;
    PazzleData m_data;
    PazzleBlockRoot m_block_root;
    PazzleScore m_score;
    PazzleTensionGauge m_tension_gauge;
    PazzlePanelFront m_front;
    PazzlePanelInfo m_info;
    PazzleTelop m_telop;
    PazzlePause m_pause;
    PazzleMusicAnim m_music_anim;
    PazzleItem m_item;
    PazzleCutin m_cutin;
    PazzleCharaDeck m_chara_deck;
    PazzleLog m_log;
    kx_SystemPad m_pad;
    kx_SystemSound m_sound;

    // Both are missing when the stage was opened by itself.
    kx_SceneManager m_scene_mana;
    SceneGame m_game;

    bool m_wait_start, m_wait_finish;
    int m_wait_finish_frame;

    /// <summary>The stage's row of the master data; null for a stage that has none.</summary>
    public MasterStage? MasterStage { get; private set; }

    static ResponseMasterGetList? Master => WebMasterData.Instance == null ? null : WebMasterData.Instance.Master;

    /// <summary>The curtain rose: clock, music and idols start.</summary>
    public void StartPazzle()
    {
        m_time.StartMeasure();
        m_block_root.StartGame();
        m_music_anim.Play();
        m_sound.PlayBgm(BgmName);
        m_sound.Bgm.Time = 0;
        m_info.ButtonPause.Enabled = true;
        m_score.PlayTeamBonus();
        m_item.PlaySkillItemAtStart();
    }

    /// <summary>The clock ran out.</summary>
    public void FinishGame()
    {
        m_block_root.FinishGame();
        if (m_telop != null)
            m_telop.OutFriendTelop();
        m_front.PlayAnim(PazzlePanelFront.AnimType.FINISH, null);
        m_sound.PlayVoice("VO_PAZ_FINISH");
        m_info.ButtonPause.Enabled = false;
        m_wait_finish = true;
        m_wait_finish_frame = FinishWaitFrames;
        kx_u.PRINT("Pazzle finish");
    }

    /// <summary>Hands everything over to the result, and goes there at once or through the rhythm part.</summary>
    public void StartResult()
    {
        if (m_game == null)
        {
            ShowOwnResult();
            return;
        }
        HandOver(SceneObject.Find<SceneGameResult>());
        if (m_tension_gauge.CheckBonusMode())
        {
            m_music_anim.PlayCharaOut();
            m_sound.PlayVoice("VO_BONUS_IN_0");
            m_sound.PlaySe("PAZ_TO_RYH");
        }
        else
        {
            m_sound.StopBgm();
            m_game.SetSceneActive("GameResult", true);
        }
    }

    /// <summary>The idols have left the stage for the rhythm part.</summary>
    public void StartBonusScene()
    {
        m_sound.StopBgm();
        m_game.SetSceneActive("RhythmAction", true);
    }

    /// <summary>Frees what the stage loaded.</summary>
    public void Release()
    {
        PazzleSkill.Instance.ReleasePazzle();
        m_cutin.Release();
        m_chara_deck.Release();
        m_telop.Release();
        m_block_root.Release();
    }

    public void PushPause()
    {
        if (!kx_u.GetPause())
            m_pause.SetPause(true);
    }

    /// <summary>Leaves the stage.</summary>
    public void PushBack()
    {
        if (m_scene_mana != null && !m_scene_mana.IsBusy())
            SceneGameResult.LoadSceneBack(PazzleData.TutorialNum > 0, false, false);
    }

    protected override void OnCreate()
    {
        kx_u.SetPause(false);
        m_time = SceneObject.Find<PazzleTime>();
        m_data = SceneObject.Find<PazzleData>();
        m_block_root = SceneObject.Find<PazzleBlockRoot>();
        m_score = SceneObject.Find<PazzleScore>();
        m_tension_gauge = SceneObject.Find<PazzleTensionGauge>();
        m_front = SceneObject.Find<PazzlePanelFront>();
        m_info = SceneObject.Find<PazzlePanelInfo>();
        m_telop = SceneObject.Find<PazzleTelop>();
        m_pause = SceneObject.Find<PazzlePause>();
        m_music_anim = SceneObject.Find<PazzleMusicAnim>();
        m_item = SceneObject.Find<PazzleItem>();
        m_cutin = SceneObject.Find<PazzleCutin>();
        m_chara_deck = SceneObject.Find<PazzleCharaDeck>();
        m_log = SceneObject.Find<PazzleLog>();
        m_pad = kx_uo.GetPad();
        m_sound = kx_uo.GetSound();
        m_scene_mana = SceneObject.Find<kx_SceneManager>();
        m_game = SceneObject.Find<SceneGame>();

        MasterStage = StoryId == "" ? null : Master?.masterStage?.Find(static row => row.id == StoryId);
        IsSoundCollection = ChkSoundCollectionStage();
        IsCollection = ChkCollectionStage();
        HighScoreGatherEvent.Active = ChkHighScoreGatherStage();
        GatherEvent.Active = ChkGatherStage();
    }

    protected override void OnStart()
    {
        Resources.MakeRoom();
        m_block_root.RootObject.Self.CreateHidden();
        m_block_root.LoadPieceAtlasAB();
        var mission = m_data.MissionData;
        m_block_root.Init(mission.BlockTopY, mission.BlockLineX, mission.BlockLineY, DefaultBlockEraseMin);
        m_telop.Init();
        m_telop.SetPieceAtlasAB();
        m_block_root.BlockEraseBomb = DefaultBlockEraseOnpu;
        m_block_root.SetFeverStartSec(DefaultFeverTime);
        m_item.Init();
        m_tension_gauge.InitMeter();
        m_wait_start = true;
        SetupValues(mission);
        MaskNormal.SetActive(!IsCollection);
        MaskXmas.SetActive(IsCollection);
        m_music_anim.Setup(BeatTable);
        m_sound.StopBgm();
        m_info.ButtonPause.Enabled = false;
        ChooseBgm();
    }

    protected override void OnFrame()
    {
        // The first pieces fall while the lights go up.
        if (m_game != null && m_game.IsLoading)
            return;
        if (Settings.Developer && !kx_u.GetPause() && DeveloperGui.Button(new Rect(520, 114, 120, 57), "ルール", Common.GetScreenFontSize(28)))
            OpenSetup();
        m_time.UpdateSub();
        m_block_root.UpdateSub();
    }

    protected override void OnLateFrame()
    {
        if (m_wait_start)
            WaitStart();
        else if (m_wait_finish)
            WaitFinish();
        else if (m_time.GameSec <= 0 && m_scene_mana != null && m_game == null && m_pad.CheckTrigger(kx_SystemPad.PAD_TAP))
            SceneGameResult.LoadSceneBack(false, false, false);
    }

    void SetupValues(PazzleMissionData mission)
    {
        m_score.RankScoreList = mission.ScoreArray;
        m_tension_gauge.Setup(mission.TensionMax, 0, mission.TensionBonusIn);
        m_tension_gauge.SetupCombo(mission.TensionComboSec, mission.TensionComboAdd, mission.TensionComboBoost);
        m_tension_gauge.SetupDown(mission.TensionDownSec, mission.TensionDownValue);
        m_time.Init(mission.GameSec, FinishGame);
    }

    void ChooseBgm()
    {
        if (MasterStage == null)
            return;
        BgmName = PazzleData.ToInt(MasterStage.puzzle_bgm_path) switch
        {
            1 => "PAZ_EXT_1",
            2 => "PAZ_EXT_2",
            _ => "PAZ_NORMAL",
        };
    }

    /// <summary>The curtain rises when the pieces lie and the player can see them.</summary>
    void WaitStart()
    {
        if (m_block_root.IsBlockFall() || (m_game != null && kx_uo.IsFade()))
            return;
        m_wait_start = false;
        m_front.PlayAnim(PazzlePanelFront.AnimType.START, StartPazzle);
    }

    void WaitFinish()
    {
        bool busy = m_front.IsPlayAnim() || m_info.IsBusy() || m_item.HaveGetItem();
        if (busy && --m_wait_finish_frame > 0)
            return;
        m_wait_finish = false;
        StartResult();
    }

    void HandOver(SceneGameResult result)
    {
        result.SetScore(m_score.Score, CharacterData.Instance.GetSelectTeam().Power);
        result.SetCoin(m_score.Money);
        result.SetPresent(m_item.GetPresentArray(), m_item.GetPresentNumArray());
        result.SetCollection(m_item.CollectionItem);
        result.SetMissionParam(PazzleSkill.Instance.UseSkillCnt, m_block_root.FeverCount, m_block_root.BornBombGoldCnt,
            m_block_root.BornBombRainbowCnt, m_chara_deck.MakingCount);
        m_log.CalcGatherEvent();
        result.SetHighScoreGatherEvent(HighScoreGatherEvent.Active, HighScoreGatherEvent.EventId, HighScoreGatherEvent.GatherId, m_log.GatherEvent);
        result.SetGatherEvent(GatherEvent.Active, GatherEvent.EventId, GatherEvent.GatherId, m_log.GatherEvent);
    }

    void ShowOwnResult()
    {
        if (RootResult == null)
            return;
        RootResult.SetActive(true);
        int rank = m_score.GetRank();
        LabelResult.Text = rank > 0 ? "CLEAR !!" : "Failed...";
        LabelResult.Color = rank > 0 ? new Color(1, 0.8f, 0.6f) : new Color(0.9f, 0.9f, 1);
        LabelRank.Text = new string('★', rank);
    }
}
