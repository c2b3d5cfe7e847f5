using System.Numerics;

namespace Velmira.Tests.Puzzle;

public class StagePanelTests
{
    /// <param name="expectedLayers">The visible layers of the gauge as "index:width".</param>
    [Theory]
    [InlineData(0, "-", "0:314 1:314")]
    [InlineData(1500, "rank_c", "1:157 2:314")]
    [InlineData(3000, "rank_b", "2:157 3:314")]
    [InlineData(9000, "rank_s", "4:314")]
    public void The_rank_gauge_reveals_the_next_rank(int score, string expectedIcon, string expectedLayers)
    {
        using var host = new TestHost("PazzleGame");
        PazzleData.RankScore = [0, 1000, 2000, 4000, 8000];
        var panel = SceneObject.Find<PazzlePanelInfo>();
        panel.SetRankGauge(9000);
        panel.SetRankGauge(score);
        var shownIcon = panel.RankIcon.FirstOrDefault(static icon => icon.Active);
        Assert.Equal(expectedIcon, shownIcon?.Name ?? "-");

        List<string> layers = [];
        for (int i = 0; i < panel.RankGauge.Length; i++)
        {
            if (panel.RankGauge[i].Self.Active)
                layers.Add($"{i}:{panel.RankGauge[i].Width}");
        }

        Assert.Equal(expectedLayers, string.Join(' ', layers));
    }

    [Fact]
    public void Present_boxes_show_their_rarity_and_count()
    {
        using var host = new TestHost("PazzleGame");
        var panel = SceneObject.Find<PazzlePanelInfo>();
        panel.DspOnPresentBox(idx: 2, kind: 4, cnt: 0);
        panel.DspOnPresentBox(idx: 1, kind: 3, cnt: 12);
        // There is no fifth box.
        panel.DspOnPresentBox(idx: 4, kind: 1, cnt: 1);
        var sprites = panel.PresentBox.Select(static box => box.Self.Active ? box.SpriteName : "-");
        Assert.Equal(["-", "PZL_info_box_3", "PZL_info_box_4", "-"], sprites);
        var counts = panel.PresentBoxCnt.Select(static count => count.Self.Active ? count.Text : "-");
        Assert.Equal(["-", "12", "-", "-"], counts);
    }

    [Fact]
    public void The_last_five_seconds_are_shown_and_the_last_three_spoken()
    {
        using var host = new TestHost("PazzleGame");
        var front = SceneObject.Find<PazzlePanelFront>();
        var shownTexts = new List<string>();
        host.PlayedClips.Clear();
        for (int sec = 6; sec >= 0; sec--)
        {
            front.PlayCountDown(sec);
            host.RunFrames();
            shownTexts.Add(front.LabelCountDown.Self.Active ? front.LabelCountDown.Text : "-");
        }

        Assert.Equal("- 5 4 3 2 1 -", string.Join(' ', shownTexts));
        Assert.Equal(3, host.PlayedClips.Count(static name => name.Contains("VO_COUNT_")));
    }

    [Fact]
    public void A_new_animation_replaces_the_old_one()
    {
        using var stage = new RunningStage();
        var host = stage.Host;
        var front = SceneObject.Find<PazzlePanelFront>();
        int endCount = 0;
        front.PlayAnim(PazzlePanelFront.AnimType.FINISH, () => Assert.Fail("The replaced animation should not call back."));
        front.PlayAnim(PazzlePanelFront.AnimType.START, () => endCount++);
        Assert.True(front.AnimArray[0].Self.Active);
        Assert.False(front.AnimArray[1].Self.Active);
        host.RunUntil(() => !front.IsPlayAnim());
        host.RunFrames(5);
        Assert.Equal(1, endCount);
        Assert.False(front.AnimArray[0].Self.Active);
    }

    [Fact]
    public void A_restarted_score_trail_still_runs_its_first_callback()
    {
        using var host = new TestHost("PazzleGame");
        var locus = SceneObject.Find<PazzleLocus>();
        var callbacks = new List<string>();
        locus.PlayScore(Vector2.Zero, () => callbacks.Add("first"));
        host.RunFrames(5);
        locus.PlayScore(Vector2.Zero, () => callbacks.Add("second"));
        Assert.Equal(["first"], callbacks);
        host.RunUntil(() => !locus.LocusScore.IsPlay());
        Assert.Equal(["first", "second"], callbacks);
    }

    [Fact]
    public void No_trail_starts_while_all_trails_are_flying()
    {
        using var host = new TestHost("PazzleGame");
        var locus = SceneObject.Find<PazzleLocus>();
        int arrivedCount = 0;
        // This type isn't a valid target.
        Assert.False(locus.Play(Vector2.Zero, PazzleLocus.PosType.VALUE, () => arrivedCount++));
        for (int i = 0; i < locus.LocusArray.Length; i++)
            Assert.True(locus.Play(Vector2.Zero, PazzleLocus.PosType.COIN, () => arrivedCount++));
        Assert.False(locus.Play(Vector2.Zero, PazzleLocus.PosType.COIN, () => arrivedCount++));
        host.RunUntil(() => !locus.IsPlay());
        Assert.Equal(locus.LocusArray.Length, arrivedCount);
    }

    [Theory]
    [InlineData("", 300)]
    [InlineData("10", 600)]
    [InlineData("0", 0)]
    public void The_pause_button_returns_after_a_delay(string configuredSeconds, int expectedFrames)
    {
        var tables = new net.ResponseMasterGetList { masterGameConfig = [new() { name = "pause_limit_release_time", value = configuredSeconds }] };
        using var stage = new RunningStage(() => MasterTables.Load(tables));
        var host = stage.Host;
        var pause = SceneObject.Find<PazzlePause>();
        host.Tap("ButtonPause");
        pause.PushClose();
        host.RunUntil(() => !pause.Root.Active);
        int waitedFrames = 0;
        while (!pause.PauseButton.Active && waitedFrames <= 600)
        {
            host.RunFrames();
            waitedFrames++;
        }

        Assert.Equal(expectedFrames, waitedFrames);
    }

    [Fact]
    public void The_debug_panel_changes_the_rules()
    {
        using var stage = new RunningStage();
        var host = stage.Host;
        var score = SceneObject.Find<PazzleScore>();
        SceneObject.Find<PazzleManager>().OpenSetup();
        host.RunFrames();
        host.Tap("InputEraseMin");
        Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: Key.Backspace));
        host.RunFrames();
        host.Type("InputEraseMin", "2");
        host.Tap("RootSetup/next");
        host.Tap("RootSetup/next");
        host.Type("note_score_2", "5");
        host.Tap("RootSetup/next");
        host.Type("rank_score_1", "0");
        host.Tap("RootSetup/close");
        Assert.Equal(2, stage.Board.BlockEraseMin);
        Assert.Equal(8005, score.GetScoreAdd(2, PazzleBlock.BlockType.BOMB, -1));
        Assert.Equal(100_000, score.RankScoreList[0]);
        Assert.False(SceneObject.Find<PazzleTensionGauge>().CheckBonusMode());
    }
}
