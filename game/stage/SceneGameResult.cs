using System.Collections;
using net;

namespace Velmira;

/// <summary>
/// The result screen of a stage. Sends the result to the server, then counts up the numbers and shows the rewards.
/// </summary>
public partial class SceneGameResult : ScreenBase
{
    const int FlashFrames = 24;

    static readonly string[] RankStamps = ["", "RST_rank_C", "RST_rank_B", "RST_rank_A", "RST_rank_S"];

    /// <summary>Color of the total score after special attacks have multiplied it.</summary>
    static readonly Color MultipliedScoreColor = new(1, 0.9215686f, 0.0156863f);

    static PazzleManager? pazzleManager;

    /// <summary>Duration of the counting animation, in frames of 1/60 second.</summary>
    public int CountFrame { get; set => field = Math.Max(value, 1); } = 60;

    public float WaitCountSec = 0.5f;
    public float WaitJudgeSec = 0.5f;

    public SceneObject Root;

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

    /// <summary>Panel with the stage's goal.</summary>
    public AnimPlayer RootClear;

    /// <summary>Stamp that shows the clear rank, or success or failure if there is no rank.</summary>
    public Sprite SpriteJudge;

    /// <summary>The "clear" logo and confetti. Without a rank, only the confetti is shown.</summary>
    public Sprite SpriteClear;

    /// <summary>The mascot's consoling message, shown over the closed boxes after a failed stage.</summary>
    public SceneObject Comfort;

    /// <summary>Darkens the stage after a failure.</summary>
    public SceneObject Dim;

    /// <summary>Star next to the goal. Lights up if the goal was reached.</summary>
    public Sprite GoalStar;

    public SceneObject TapGuide;

    int pazzleScore;
    int initialTeamScore;
    int rhythmBonus;
    bool isRhythmPerfect;
    int earnedCoins;
    List<string> presentIds = [];

    /// <summary>Reward index of each box, as defined by <see cref="GetRewardInfo"/>.</summary>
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

    /// <summary>The scene of the stage. Null if the result was opened without a stage, to show sample data.</summary>
    SceneGame? game;

    MasterStage? stageData;

    /// <summary>Tutorial step of the stage, or 0 if it isn't part of the tutorial.</summary>
    int tutorialStep;

    bool isCleared;
    int reachedRank;
    int earnedExp;

    /// <summary>The score, including the rhythm bonus and the special-attack multiplier.</summary>
    int TotalScore
    {
        get
        {
            int score = pazzleScore + rhythmBonus;
            return PazzleData.SpattackRate > 1 ? (int)(score * PazzleData.SpattackRate) : score;
        }
    }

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

    // Results of the puzzle

    /// <param name="init_score">The team's power at the start.</param>
    public void SetScore(int score, int init_score)
    {
        pazzleScore = score;
        initialTeamScore = init_score;
        rhythmBonus = 0;
    }

    /// <summary>Sets the result of the rhythm game.</summary>
    public void SetBonus(int val, bool is_perfect)
    {
        rhythmBonus = val;
        isRhythmPerfect = is_perfect;
    }

    public void SetCoin(int val) => earnedCoins = val;

    /// <param name="array">ID of each collected box.</param>
    /// <param name="array_num">Reward index of each box, as defined by <see cref="GetRewardInfo"/>.</param>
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
        this.skillCount = skillCount;
        this.penlightCount = penlightCount;
        this.goldPieceCount = goldPieceCount;
        this.reinbowPieceCount = reinbowPieceCount;
        this.doramaCount = doramaCount;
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

    void CopyGatherEvent(string event_id, PazzleLog.GatherEventT gather)
    {
        gatherEventId = event_id;
        gatherEvent.Bonus = [.. gather.Bonus.Select(static bonus => new PazzleLog.GatherBonusT
        {
            Type = bonus.Type, Valid = bonus.Valid, Point = bonus.Point, PieceId = bonus.PieceId, Cnt = bonus.Cnt,
        })];
        gatherEvent.Items = [.. gather.Items.Select(static item => new PazzleLog.GatherItemT { Id = item.Id, Cnt = item.Cnt, Point = item.Point })];

        gatherEvent.ItemPoint = gather.ItemPoint;
        gatherEvent.PieceCnt = gather.PieceCnt;
        gatherEvent.PiecePoint = gather.PiecePoint;
        gatherEvent.BonusPoint = gather.BonusPoint;
        gatherEvent.TotalPoint = gather.TotalPoint;
    }

    // Result screen

    /// <param name="score">The score from the server, shown by the gauge.</param>
    /// <param name="rewards">The contents of the boxes.</param>
    void SetupResult(bool success, int clearRank, int score, int coin, int exp, List<RewardInfo> rewards)
    {
        Root.SetActive(true);
        if (game != null)
        {
            game.SetSceneActive("PazzleGame", false);
            game.SetSceneActive("RhythmAction", false);
            StartRoutine(FadeFromWhite());
        }

        isCleared = success;
        reachedRank = clearRank;
        earnedCoins = coin;
        earnedExp = success ? exp : 0;
        SelectNextScenario(success);

        LabelTitle.Text = PazzleData.StageTitle;
        LabelClear.Text = PazzleData.StageClear;
        CharacterData.Instance.LoadCharaTexture(CharacterData.Instance.GetSelectTeam().Deck[0], CenterIdol, CharacterData.CharaTexType.WHOLE);
        if (stageData != null)
            ClearGauge.GaugeAnimation(stageData, score, time: 1);

        ShowCollectedItems(rewards);
        StartRoutine(PlayResult());
    }

    /// <summary>Keeps only the scenario label for the given outcome. The scenario continues there.</summary>
    static void SelectNextScenario(bool success)
    {
        if (success)
            PazzleEntrance.PazzleNoClearScenario = "";
        else
            PazzleEntrance.PazzleClearScenario = "";
    }

    static IEnumerator FadeFromWhite()
    {
        // Stop just before the end. Once the screen is fully visible, the fade ignores new colors.
        const float AlmostTransparent = 0.02f;

        var fade = kx_uo.GetFade();
        fade.SetScreenColor(new Color(1, 1, 1));
        fade.Fade(new Color(1, 1, 1, AlmostTransparent), FlashFrames);
        while (fade.IsBusy())
            yield return null;

        // Finish with the default color. Otherwise, the next screen would fade in from white.
        fade.Fade(fade.FadeColorDefault with { A = 0 }, frame: 1);
    }

    IEnumerator PlayResult()
    {
        Common.PlaySe("RES_START");
        PlayVoice("VO_RES_START");
        CountUp(CountScore, pazzleScore, increase: pazzleScore);
        CountUp(CountTotal, pazzleScore, increase: pazzleScore);
        yield return WaitForCounters();
        yield return CountUpBonus();
        NewRecord.SetActive(isNewHighScore);

        LabelClear.Self.SetActive(true);
        RootClear.Self.SetActive(true);
        yield return WaitForAnimation(RootClear);
        yield return Wait.Seconds(WaitJudgeSec);
        ShowOutcome();
        yield return WaitForAnimation(SpriteJudge.Get<AnimPlayer>());

        CountUp(CountCoin, earnedCoins, increase: earnedCoins);
        CountUp(CountExp, earnedExp, increase: earnedExp);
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

        // If an event screen was shown, the player has already closed it with a tap. Don't ask for another one.
        bool wasEventScreenShown = isOrnamentResultClosed || GatherResultRoot.IsEnd;
        if (!wasEventScreenShown)
            yield return WaitForTap();
        yield return EndResult();
    }

    /// <summary>Adds the rhythm bonus to the total, then applies the special-attack multiplier.</summary>
    IEnumerator CountUpBonus()
    {
        if (rhythmBonus > 0)
        {
            yield return Wait.Seconds(WaitCountSec);
            CountUp(CountBonus, rhythmBonus, increase: rhythmBonus);
            CountUp(CountTotal, pazzleScore + rhythmBonus, increase: rhythmBonus);

            Common.PlaySe("GAUGE_UP");
            yield return WaitForCounters();
        }

        if (PazzleData.SpattackRate > 1)
        {
            yield return Wait.Seconds(0.5f);
            int scoreBefore = pazzleScore + rhythmBonus;
            CountUp(CountTotal, TotalScore, increase: TotalScore - scoreBefore);
            CountTotal.Get<Label>().Color = MultipliedScoreColor;

            Common.PlaySe("GAUGE_UP");
            yield return WaitForCounters();
        }
    }

    /// <summary>Counts up to the target in about <see cref="CountFrame"/> frames.</summary>
    /// <param name="increase">Difference between the target and the current value.</param>
    void CountUp(kx_ManageValueCounter counter, int target, int increase) => counter.SetValue(target, increase / CountFrame);

    void ShowOutcome()
    {
        bool hasRank = reachedRank != ClearRank.None;
        if (hasRank)
            SpriteJudge.SpriteName = RankStamps.ElementAtOrDefault(reachedRank) ?? SpriteJudge.SpriteName;
        else
            SpriteJudge.SpriteName = isCleared ? "RST_success" : "RST_failed";
        SpriteJudge.Self.SetActive(true);

        if (isCleared)
        {
            // Disable only the sprite, because the confetti is a child of the logo.
            SpriteClear.Self.SetActive(true);
            SpriteClear.Enabled = hasRank;
            GoalStar.SpriteName = "ico_star";
        }
        else
        {
            Comfort.SetActive(true);
            Dim.SetActive(true);
        }

        StartRoutine(PlayJingle(isCleared ? "RES_SUCCESS" : "RES_FAIL"));
        Common.PlaySe("RES_STAMP");
        PlayVoice(isCleared ? "VO_RES_SUCCESS" : "VO_RES_FAIL");
    }

    /// <summary>Plays a jingle, followed by the menu music.</summary>
    static IEnumerator PlayJingle(string name)
    {
        Common.PlaySe(name);
        while (kx_uo.GetSound().IsPlaySe(name))
            yield return null;
        Common.PlayBgm("MENU");
    }

    /// <summary>Waits until all counters have finished. A tap finishes them at once.</summary>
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
