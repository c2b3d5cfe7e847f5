using System.Numerics;
using AnimType = Velmira.PazzlePanelFront.AnimType;

namespace Velmira.Tests.Puzzle;

/// <summary>Tests the panels and windows around the puzzle board.</summary>
public class StagePanelTests
{
    // Widths of the rank gauges.
    const int Full = 314, Half = Full / 2, Hidden = 0;

    /// <param name="expectedIcon">The icon of the current rank. There is none below rank C.</param>
    /// <param name="expectedWidths">The widths of the gauges from no rank to rank S.</param>
    [Theory]
    [InlineData(0, null, new[] { Full, Full, Hidden, Hidden, Hidden })]
    [InlineData(1500, "rank_c", new[] { Hidden, Half, Full, Hidden, Hidden })]
    [InlineData(3000, "rank_b", new[] { Hidden, Hidden, Half, Full, Hidden })]
    [InlineData(9000, "rank_s", new[] { Hidden, Hidden, Hidden, Hidden, Full })]
    public void The_gauge_of_the_current_rank_shrinks_and_reveals_the_next_one(int score, string? expectedIcon, int[] expectedWidths)
    {
        using var host = new TestHost("PazzleGame");
        PazzleData.RankScore = [0, 1000, 2000, 4000, 8000];
        var panel = SceneObject.Find<PazzlePanelInfo>();
        // Start with the highest rank, which must disappear again.
        panel.SetRankGauge(9000);

        panel.SetRankGauge(score);

        Assert.Equal(expectedIcon, Array.Find(panel.RankIcon, static icon => icon.Active)?.Name);
        Assert.Equal(expectedWidths, panel.RankGauge.Select(static gauge => gauge.Self.Active ? gauge.Width : Hidden));
    }

    [Fact]
    public void Present_boxes_show_their_rarity_and_count()
    {
        using var host = new TestHost("PazzleGame");
        var panel = SceneObject.Find<PazzlePanelInfo>();

        panel.DspOnPresentBox(idx: 1, kind: 3, cnt: 12);
        panel.DspOnPresentBox(idx: 2, kind: 4, cnt: 0);
        // There is no fifth box.
        panel.DspOnPresentBox(idx: 4, kind: 1, cnt: 1);

        var sprites = panel.PresentBox.Select(static box => box.Self.Active ? box.SpriteName : "hidden");
        Assert.Equal(["hidden", "PZL_info_box_3", "PZL_info_box_4", "hidden"], sprites);
        var counts = panel.PresentBoxCnt.Select(static count => count.Self.Active ? count.Text : "hidden");
        Assert.Equal(["hidden", "12", "hidden", "hidden"], counts);
    }

    [Fact]
    public void The_last_five_seconds_are_shown_and_the_last_three_spoken()
    {
        using var host = new TestHost("PazzleGame");
        var front = SceneObject.Find<PazzlePanelFront>();
        host.PlayedClips.Clear();

        var shownTexts = new List<string>();
        for (int sec = 6; sec >= 0; sec--)
        {
            front.PlayCountDown(sec);
            host.RunFrames();
            shownTexts.Add(front.LabelCountDown.Self.Active ? front.LabelCountDown.Text : "hidden");
        }

        Assert.Equal(["hidden", "5", "4", "3", "2", "1", "hidden"], shownTexts);
        Assert.Equal(3, host.PlayedClips.Count(static name => name.Contains("VO_COUNT_")));
    }

    [Fact]
    public void A_new_animation_replaces_the_old_one()
    {
        using var stage = new RunningStage();
        var front = SceneObject.Find<PazzlePanelFront>();
        SceneObject start = front.AnimArray[(int)AnimType.START].Self, finish = front.AnimArray[(int)AnimType.FINISH].Self;
        int endCount = 0;

        front.PlayAnim(AnimType.FINISH, () => Assert.Fail("The replaced animation should not call back."));
        front.PlayAnim(AnimType.START, () => endCount++);
        Assert.False(finish.Active);
        Assert.True(start.Active);

        // The callback runs once, shortly after the end.
        stage.Host.RunUntil(() => !front.IsPlayAnim());
        stage.Host.RunFrames(5);
        Assert.False(start.Active);
        Assert.Equal(1, endCount);
    }

    [Fact]
    public void A_restarted_score_trail_still_runs_its_first_callback()
    {
        using var host = new TestHost("PazzleGame");
        var trails = SceneObject.Find<PazzleLocus>();
        var callbacks = new List<string>();

        trails.PlayScore(Vector2.Zero, () => callbacks.Add("first"));
        host.RunFrames(5);
        trails.PlayScore(Vector2.Zero, () => callbacks.Add("second"));
        Assert.Equal(["first"], callbacks);

        host.RunUntil(() => !trails.LocusScore.IsPlay());
        Assert.Equal(["first", "second"], callbacks);
    }

    [Fact]
    public void No_trail_starts_while_all_trails_are_flying()
    {
        using var host = new TestHost("PazzleGame");
        var trails = SceneObject.Find<PazzleLocus>();
        int trailCount = trails.LocusArray.Length, arrivedCount = 0;

        for (int i = 0; i < trailCount; i++)
            Assert.True(StartTrail());
        Assert.False(StartTrail());

        host.RunUntil(() => !trails.IsPlay());
        Assert.Equal(trailCount, arrivedCount);

        bool StartTrail() => trails.Play(Vector2.Zero, PazzleLocus.PosType.COIN, () => arrivedCount++);
    }

    [Fact]
    public void No_trail_starts_without_a_valid_target()
    {
        using var host = new TestHost("PazzleGame");
        var trails = SceneObject.Find<PazzleLocus>();

        // VALUE isn't a target, but the number of targets.
        Assert.False(trails.Play(Vector2.Zero, PazzleLocus.PosType.VALUE, static () => Assert.Fail("The trail should not start.")));
        Assert.False(trails.IsPlay());
    }

    [Fact]
    public void The_pause_button_stops_the_time()
    {
        using var stage = new RunningStage();

        stage.Host.Tap("ButtonPause");
        float timeLeft = stage.Time.GameSec;
        stage.Host.RunFrames(120);

        Assert.Equal(timeLeft, stage.Time.GameSec);
    }

    /// <param name="setting">The delay in the master data, in seconds. The default is 5.</param>
    [Theory]
    [InlineData("", 5)]
    [InlineData("10", 10)]
    [InlineData("0", 0)]
    public void The_pause_button_returns_after_a_delay(string setting, int expectedSeconds)
    {
        var tables = new net.ResponseMasterGetList { masterGameConfig = [new() { name = "pause_limit_release_time", value = setting }] };
        using var stage = new RunningStage(() => MasterTables.Load(tables));
        var pause = SceneObject.Find<PazzlePause>();

        stage.Host.Tap("ButtonPause");
        pause.PushClose();
        stage.Host.RunUntil(() => !pause.Root.Active);

        int closingFrame = Clock.Frame;
        stage.Host.RunUntil(() => pause.PauseButton.Active, max: 11 * 60);

        Assert.Equal(60 * expectedSeconds, Clock.Frame - closingFrame);
    }

    [Fact]
    public void The_debug_panel_changes_the_rules()
    {
        using var stage = new RunningStage();
        var host = stage.Host;
        var score = SceneObject.Find<PazzleScore>();
        int twoNotesScore = GetScoreForTwoNotes(), firstRankScore = score.RankScoreList[0];
        SceneObject.Find<PazzleManager>().OpenSetup();
        host.RunFrames();

        // Replace the minimum length of a chain.
        host.Tap("InputEraseMin");
        Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: Key.Backspace));
        host.RunFrames();
        host.Type("InputEraseMin", "2");
        // On the other pages, add a digit to the current values.
        host.Tap("RootSetup/next");
        host.Tap("RootSetup/next");
        host.Type("note_score_2", "5");
        host.Tap("RootSetup/next");
        host.Type("rank_score_1", "0");
        host.Tap("RootSetup/close");

        Assert.Equal(2, stage.Board.BlockEraseMin);
        Assert.Equal((10 * twoNotesScore) + 5, GetScoreForTwoNotes());
        Assert.Equal(10 * firstRankScore, score.RankScoreList[0]);

        int GetScoreForTwoNotes() => score.GetScoreAdd(erase_count: 2, PazzleBlock.BlockType.BOMB, chara_type: -1);
    }
}
