using System.Collections;
using net;

namespace Velmira;

/// <summary>
/// The curtain call. It takes over the figures of a stage, tells the server, lets every number count up in its place,
/// hands over the presents and leads on.
/// </summary>
public partial class SceneGameResult : ScreenBase
{
    const int NoRank = 0;
    const int FlashFrames = 24;

    static readonly string[] RankStamps = ["", "RST_rank_C", "RST_rank_B", "RST_rank_A", "RST_rank_S"];
    static readonly Color MultipliedColor = new(1, 0.9215686f, 0.0156863f);

    static PazzleManager? pazzleManager;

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

    int pazzleScore;
    int initialTeamScore;
    int rhythmBonus;
    bool isRhythmPerfect;
    int earnedCoins;
    List<string> presentIds = [];

    /// <summary>For each box its place among the rewards that the start promised.</summary>
    List<int> rewardIndexes = [];

    readonly List<PazzleTelopBox> collectionItems = [];
    int skillCount;
    int penlightCount;
    int goldPieceCount;
    int reinbowPieceCount;
    int doramaCount;
    bool isHighScoreGather;
    bool isGather;
    string gatherEventId = "";
    readonly PazzleLog.GatherEventT gatherEvent = new();

    kx_SystemPad pad;
    SceneGame? game;
    MasterStage? stageData;

    /// <summary>The step of the tutorial that the stage was.</summary>
    int tutorialStep;

    bool isCleared;
    int reachedRank;
    int earnedExp;

    /// <summary>The score with what the rhythm part and the special attacks make of it.</summary>
    int TotalScore => PazzleData.SpattackRate > 1 ? (int)((pazzleScore + rhythmBonus) * PazzleData.SpattackRate) : pazzleScore + rhythmBonus;

    protected override void OnCreate()
    {
        pad = kx_uo.GetPad();
        game = SceneObject.Find<SceneGame>();
        pazzleManager = SceneObject.Find<PazzleManager>();
    }

    protected override void OnStart()
    {
        stageData = WebMasterData.Instance.Master?.masterStage?.Find(static row => row.id == PazzleEntrance.StoryId);
        tutorialStep = PazzleData.TutorialNum;
        if (game == null)
            PlaySample();
    }

    // The figures of the play

    /// <param name="init_score">The team's power at the start.</param>
    public void SetScore(int score, int init_score)
    {
        (pazzleScore, initialTeamScore) = (score, init_score);
        rhythmBonus = 0;
    }

    /// <summary>From the rhythm part.</summary>
    public void SetBonus(int val, bool is_perfect) => (rhythmBonus, isRhythmPerfect) = (val, is_perfect);

    public void SetCoin(int val) => earnedCoins = val;

    /// <param name="array_num">For each box its place among the rewards that the start promised.</param>
    public void SetPresent(string[] array, int[] array_num)
    {
        presentIds = [.. array];
        rewardIndexes = [.. array_num];
    }

    public void SetCollection(List<PazzleTelopBox> list)
    {
        collectionItems.Clear();
        collectionItems.AddRange(list);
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
        if (game != null)
        {
            game.SetSceneActive("PazzleGame", false);
            game.SetSceneActive("RhythmAction", false);
            StartRoutine(FadeFromWhite());
        }
        (isCleared, reachedRank, earnedCoins, earnedExp) = (success, clearRank, coin, success ? exp : 0);

        // Only the scenario that fits the outcome may follow.
        if (success)
            PazzleEntrance.PazzleNoClearScenario = "";
        else
            PazzleEntrance.PazzleClearScenario = "";

        LabelTitle.Text = PazzleData.StageTitle;
        LabelClear.Text = PazzleData.StageClear;
        CharacterData.Instance.LoadCharaTexture(CharacterData.Instance.GetSelectTeam().Deck[0], CenterIdol, CharacterData.CharaTexType.WHOLE);
        if (stageData != null)
            ClearGauge.GaugeAnimation(stageData, score, 1);
        CreatePresentBoxes(rewards);
        StartRoutine(PlayResult());
    }

    /// <summary>The curtain call comes out of the light.</summary>
    static IEnumerator FadeFromWhite()
    {
        const float Glimmer = 0.02f;
        var fade = kx_uo.GetFade();
        fade.SetScreenColor(new Color(1, 1, 1));
        fade.Fade(new Color(1, 1, 1, Glimmer), FlashFrames);
        while (fade.IsBusy())
            yield return null;
        // A fade keeps the colour of the last one. In this one nobody sees it, and the next screens come out of the dark again.
        fade.Fade(fade.FadeColorDefault with { A = 0 }, 1);
    }

    IEnumerator PlayResult()
    {
        Common.PlaySe("RES_START");
        PlayVoice("VO_RES_START");
        CountScore.SetValue(pazzleScore, pazzleScore / CountFrame);
        CountTotal.SetValue(pazzleScore, pazzleScore / CountFrame);
        yield return WaitForCounters();
        yield return CountUpBonus();
        NewRecord.SetActive(isNewRecord);

        LabelClear.Self.SetActive(true);
        RootClear.Self.SetActive(true);
        yield return WaitForAnimation(RootClear);
        yield return Wait.Seconds(WaitJudgeSec);
        ShowOutcome();
        yield return WaitForAnimation(SpriteJudge.Get<AnimPlayer>());

        CountCoin.SetValue(earnedCoins, earnedCoins / CountFrame);
        CountExp.SetValue(earnedExp, earnedExp / CountFrame);
        Common.PlaySe("GAUGE_UP");
        yield return WaitForCounters();
        if (isCleared)
        {
            yield return OpenPresentBoxes();
            yield return SceneGame.IsServerConnect() ? ShowPrizes() : ShowSampleDialogs();
        }
        yield return ReportTutorialStep();

        if (isHighScoreGather || isGather)
            yield return ShowGatherResult();
        else
            yield return ShowOrnaments();

        // The events' own screens end with a button.
        if (!isOrnamentResultClosed && !GatherResultRoot.IsEnd)
            yield return WaitForTap();
        yield return EndResult();
    }

    /// <summary>The rhythm part adds to the total, the special attacks multiply it.</summary>
    IEnumerator CountUpBonus()
    {
        if (rhythmBonus > 0)
        {
            yield return Wait.Seconds(WaitCountSec);
            CountBonus.SetValue(rhythmBonus, rhythmBonus / CountFrame);
            CountTotal.SetValue(pazzleScore + rhythmBonus, rhythmBonus / CountFrame);
            Common.PlaySe("GAUGE_UP");
            yield return WaitForCounters();
        }
        if (PazzleData.SpattackRate > 1)
        {
            yield return Wait.Seconds(0.5f);
            CountTotal.SetValue(TotalScore, (TotalScore - pazzleScore - rhythmBonus) / CountFrame);
            CountTotal.Get<Label>().Color = MultipliedColor;
            Common.PlaySe("GAUGE_UP");
            yield return WaitForCounters();
        }
    }

    void ShowOutcome()
    {
        SpriteJudge.SpriteName = reachedRank == NoRank
            ? isCleared ? "RST_success" : "RST_failed"
            : RankStamps.ElementAtOrDefault(reachedRank) ?? SpriteJudge.SpriteName;
        SpriteJudge.Self.SetActive(true);
        (isCleared ? SpriteClear.Self : Comfort).SetActive(true);
        SpriteClear.Enabled = reachedRank != NoRank;
        Dim.SetActive(!isCleared);
        if (isCleared)
            GoalStar.SpriteName = "ico_star";
        StartRoutine(PlayJingle(isCleared ? "RES_SUCCESS" : "RES_FAIL"));
        Common.PlaySe("RES_STAMP");
        PlayVoice(isCleared ? "VO_RES_SUCCESS" : "VO_RES_FAIL");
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
    IEnumerator WaitForCounters()
    {
        kx_ManageValueCounter[] counters = [CountScore, CountBonus, CountTotal, CountCoin, CountExp];
        while (counters.Any(static counter => counter.IsBusy()))
        {
            yield return null;
            if (!pad.CheckTrigger(kx_SystemPad.PAD_TAP))
                continue;
            foreach (var counter in counters)
                counter.Setup(counter.GetAim());
        }
    }

    static IEnumerator WaitForAnimation(AnimPlayer player)
    {
        while (player != null && player.NormalizedTime < 1)
            yield return null;
    }

    IEnumerator WaitForTap()
    {
        TapGuide.SetActive(true);
        do
            yield return null;
        while (!ScreenMain.IsScreenTapped);
        Common.PlaySe("SE_OK");
        TapGuide.SetActive(false);
    }

    static void PlayVoice(string name) => kx_uo.GetSound().PlayVoice(name);
}
