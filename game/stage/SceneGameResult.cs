using System.Collections;
using net;

namespace Velmira;

/// <summary>
/// The curtain call. It takes over the figures of a stage, tells the server, lets every number count up in its place,
/// hands over the presents and leads on.
/// </summary>
public partial class SceneGameResult : SteppedScreen
{
    const int NoRank = 0;
    const int FlashFrames = 24;

    static readonly string[] Stamps = ["", "RST_rank_C", "RST_rank_B", "RST_rank_A", "RST_rank_S"];
    static readonly Color Multiplied = new(1, 0.9215686f, 0.0156863f);

    static PazzleManager? m_pazzle_mana;

    /// <summary>Frames of 1/60 second in which a number counts up.</summary>
    public int CountFrame { get; set => field = Math.Max(value, 1); } = 60;

    public float WaitCountSec = 0.5f;
    public float WaitJudgeSec = 0.5f;

    public SceneObject Root;

    /// <summary>Shows the idol who led the team.</summary>
    public Picture CenterIdol;

    public Label LabelTitle;
    public Label LabelClear;
    public kx_ManageValueCounter CountScore;
    public kx_ManageValueCounter CountBonus;
    public kx_ManageValueCounter CountTotal;
    public kx_ManageValueCounter CountCoin;
    public kx_ManageValueCounter CountExp;
    public ClearGaugeController ClearGauge;
    public SceneObject NewRecord;
    public SceneObject SpAttack;

    /// <summary>Holds the stage's goal against the numbers.</summary>
    public AnimPlayer RootClear;

    /// <summary>The stamp that answers it.</summary>
    public Sprite SpriteJudge;

    /// <summary>The word beside a medal, with confetti.</summary>
    public Sprite SpriteClear;

    /// <summary>Stands before the boxes that stay closed.</summary>
    public SceneObject Comfort;

    /// <summary>The stage lights go down when the goal was missed.</summary>
    public SceneObject Dim;

    /// <summary>Lights up beside the goal that was reached.</summary>
    public Sprite GoalStar;

    /// <summary>Shown while the player's tap is awaited.</summary>
    public SceneObject TapGuide;

    int m_score;
    int initialTeamScore;
    int m_bonus;
    bool m_perfect;
    int m_coin;
    List<string> m_present_get = [];

    /// <summary>For each box its place among the rewards that the start promised.</summary>
    List<int> m_present_get_num = [];

    readonly List<PazzleTelopBox> m_collection_item_get = [];
    int skillCount;
    int penlightCount;
    int goldPieceCount;
    int reinbowPieceCount;
    int doramaCount;
    bool isHighScoreGather;
    bool isGather;
    string gatherEventId = "";
    readonly PazzleLog.GatherEventT gatherEvent = new();

    kx_SystemPad m_pad;
    SceneGame? m_game;
    MasterStage? m_master_stage;

    /// <summary>The step of the tutorial that the stage was.</summary>
    int m_user_step;

    bool m_success;
    int m_clearRank;
    int m_exp;

    /// <summary>The score with what the rhythm part and the special attacks make of it.</summary>
    int TotalScore => PazzleData.SpattackRate > 1 ? (int)((m_score + m_bonus) * PazzleData.SpattackRate) : m_score + m_bonus;

    protected override void OnCreate()
    {
        m_pad = kx_uo.GetPad();
        m_game = SceneObject.Find<SceneGame>();
        m_pazzle_mana = SceneObject.Find<PazzleManager>();
    }

    protected override void OnStart()
    {
        m_master_stage = WebMasterData.Instance.Master?.masterStage?.Find(static row => row.id == PazzleEntrance.StoryId);
        m_user_step = PazzleData.TutorialNum;
        if (m_game == null)
            PlaySample();
    }

    // The figures of the play

    /// <param name="init_score">The team's power at the start.</param>
    public void SetScore(int score, int init_score)
    {
        (m_score, initialTeamScore) = (score, init_score);
        m_bonus = 0;
    }

    /// <summary>From the rhythm part.</summary>
    public void SetBonus(int val, bool is_perfect) => (m_bonus, m_perfect) = (val, is_perfect);

    public void SetCoin(int val) => m_coin = val;

    /// <param name="array_num">For each box its place among the rewards that the start promised.</param>
    public void SetPresent(string[] array, int[] array_num)
    {
        m_present_get = [.. array];
        m_present_get_num = [.. array_num];
    }

    public void SetCollection(List<PazzleTelopBox> list)
    {
        m_collection_item_get.Clear();
        m_collection_item_get.AddRange(list);
    }

    public void SetMissionParam(int skillCount, int penlightCount, int goldPieceCount, int reinbowPieceCount, int doramaCount)
    {
        (this.skillCount, this.penlightCount, this.doramaCount) = (skillCount, penlightCount, doramaCount);
        (this.goldPieceCount, this.reinbowPieceCount) = (goldPieceCount, reinbowPieceCount);
    }

    public void SetHighScoreGatherEvent(bool is_gather, string event_id, string gather_id, PazzleLog.GatherEventT gather)
    {
        isHighScoreGather = is_gather;
        if (is_gather)
            CopyGatherEvent(event_id, gather);
    }

    public void SetGatherEvent(bool is_gather, string event_id, string gather_id, PazzleLog.GatherEventT gather)
    {
        isGather = is_gather;
        if (is_gather)
            CopyGatherEvent(event_id, gather);
    }

    /// <summary>The puzzle's own record ends with the puzzle.</summary>
    void CopyGatherEvent(string event_id, PazzleLog.GatherEventT gather)
    {
        gatherEventId = event_id;
        gatherEvent.Bonus = [.. gather.Bonus.Select(static line => new PazzleLog.GatherBonusT
        {
            Type = line.Type, Valid = line.Valid, Point = line.Point, PieceId = line.PieceId, Cnt = line.Cnt,
        })];
        gatherEvent.Items = [.. gather.Items.Select(static item => new PazzleLog.GatherItemT { Id = item.Id, Cnt = item.Cnt, Point = item.Point })];
        (gatherEvent.ItemPoint, gatherEvent.BonusPoint, gatherEvent.TotalPoint) = (gather.ItemPoint, gather.BonusPoint, gather.TotalPoint);
        (gatherEvent.PieceCnt, gatherEvent.PiecePoint) = (gather.PieceCnt, gather.PiecePoint);
    }

    // The curtain call

    /// <param name="score">The server's own count, which the gauge shows.</param>
    /// <param name="rewards">What lies in the boxes.</param>
    void SetupResult(bool success, int clearRank, int score, int coin, int exp, List<RewardInfo> rewards)
    {
        Root.SetActive(true);
        if (m_game != null)
        {
            m_game.SetSceneActive("PazzleGame", false);
            m_game.SetSceneActive("RhythmAction", false);
            StartRoutine(Flash());
        }
        (m_success, m_clearRank, m_coin, m_exp) = (success, clearRank, coin, success ? exp : 0);

        // Only the scenario that fits the outcome may follow.
        if (success)
            PazzleEntrance.PazzleNoClearScenario = "";
        else
            PazzleEntrance.PazzleClearScenario = "";

        LabelTitle.Text = PazzleData.StageTitle;
        LabelClear.Text = PazzleData.StageClear;
        CharacterData.Instance.LoadCharaTexture(CharacterData.Instance.GetSelectTeam().Deck[0], CenterIdol, CharacterData.CharaTexType.WHOLE);
        if (m_master_stage != null)
            ClearGauge.GaugeAnimation(m_master_stage, score, 1);
        CreatePresent(rewards);
        StartRoutine(Perform());
    }

    /// <summary>The curtain call comes out of the light.</summary>
    static IEnumerator Flash()
    {
        const float Glimmer = 0.02f;
        var light = kx_uo.GetFade();
        light.SetScreenColor(new Color(1, 1, 1));
        light.Fade(new Color(1, 1, 1, Glimmer), FlashFrames);
        while (light.IsBusy())
            yield return null;
        // A fade keeps the colour of the last one. In this one nobody sees it, and the next screens come out of the dark again.
        light.Fade(light.FadeColorDefault with { A = 0 }, 1);
    }

    IEnumerator Perform()
    {
        Common.PlaySe("RES_START");
        PlayVoice("VO_RES_START");
        CountScore.SetValue(m_score, m_score / CountFrame);
        CountTotal.SetValue(m_score, m_score / CountFrame);
        yield return WaitCounters();
        yield return CountUpBonus();
        NewRecord.SetActive(m_new_record);

        LabelClear.Self.SetActive(true);
        RootClear.Self.SetActive(true);
        yield return WaitAnimation(RootClear);
        yield return Wait.Seconds(WaitJudgeSec);
        Judge();
        yield return WaitAnimation(SpriteJudge.Get<AnimPlayer>());

        CountCoin.SetValue(m_coin, m_coin / CountFrame);
        CountExp.SetValue(m_exp, m_exp / CountFrame);
        Common.PlaySe("GAUGE_UP");
        yield return WaitCounters();
        if (m_success)
        {
            yield return OpenPresent();
            yield return SceneGame.IsServerConnect() ? ShowDialogs() : ShowSampleDialogs();
        }
        yield return ReportTutorialStep();

        if (isHighScoreGather || isGather)
            yield return ShowGatherResult();
        else
            yield return ShowOrnaments();

        // The events' own screens end with a button.
        if (!ornamentOk && !GatherResultRoot.IsEnd)
            yield return WaitTap();
        yield return EndResult();
    }

    /// <summary>The rhythm part adds to the total, the special attacks multiply it.</summary>
    IEnumerator CountUpBonus()
    {
        if (m_bonus > 0)
        {
            yield return Wait.Seconds(WaitCountSec);
            CountBonus.SetValue(m_bonus, m_bonus / CountFrame);
            CountTotal.SetValue(m_score + m_bonus, m_bonus / CountFrame);
            Common.PlaySe("GAUGE_UP");
            yield return WaitCounters();
        }
        if (PazzleData.SpattackRate > 1)
        {
            yield return Wait.Seconds(0.5f);
            CountTotal.SetValue(TotalScore, (TotalScore - m_score - m_bonus) / CountFrame);
            CountTotal.Get<Label>().Color = Multiplied;
            Common.PlaySe("GAUGE_UP");
            yield return WaitCounters();
        }
    }

    void Judge()
    {
        SpriteJudge.SpriteName = m_clearRank == NoRank
            ? m_success ? "RST_success" : "RST_failed"
            : Stamps.ElementAtOrDefault(m_clearRank) ?? SpriteJudge.SpriteName;
        SpriteJudge.Self.SetActive(true);
        (m_success ? SpriteClear.Self : Comfort).SetActive(true);
        SpriteClear.Enabled = m_clearRank != NoRank;
        Dim.SetActive(!m_success);
        if (m_success)
            GoalStar.SpriteName = "ico_star";
        StartRoutine(PlayJingle(m_success ? "RES_SUCCESS" : "RES_FAIL"));
        Common.PlaySe("RES_STAMP");
        PlayVoice(m_success ? "VO_RES_SUCCESS" : "VO_RES_FAIL");
    }

    /// <summary>The music of the menus takes over from it.</summary>
    static IEnumerator PlayJingle(string name)
    {
        Common.PlaySe(name);
        while (kx_uo.GetSound().IsPlaySe(name))
            yield return null;
        Common.PlayBgm("MENU");
    }

    /// <summary>Until every number stands. A tap puts them at their aims.</summary>
    IEnumerator WaitCounters()
    {
        kx_ManageValueCounter[] counters = [CountScore, CountBonus, CountTotal, CountCoin, CountExp];
        while (counters.Any(static counter => counter.IsBusy()))
        {
            yield return null;
            if (!m_pad.CheckTrigger(kx_SystemPad.PAD_TAP))
                continue;
            foreach (var counter in counters)
                counter.Setup(counter.GetAim());
        }
    }

    static IEnumerator WaitAnimation(AnimPlayer player)
    {
        while (player != null && player.NormalizedTime < 1)
            yield return null;
    }

    IEnumerator WaitTap()
    {
        TapGuide.SetActive(true);
        do
            yield return null;
        while (!ScreenMain.IsTouchEnded);
        Common.PlaySe("SE_OK");
        TapGuide.SetActive(false);
    }

    static void PlayVoice(string name) => kx_uo.GetSound().PlayVoice(name);
}
