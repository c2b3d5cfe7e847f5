using System.Numerics;

namespace Velmira.Tests.Puzzle;

public class StagePanelTests
{
    [Theory]
    [InlineData(0, "-", "0:314 1:314")]
    [InlineData(1500, "rank_c", "1:157 2:314")]
    [InlineData(3000, "rank_b", "2:157 3:314")]
    [InlineData(9000, "rank_s", "4:314")]
    public void The_rank_gauge_reveals_the_next_rank(int score, string rank, string bands)
    {
        using var host = new TestHost("PazzleGame");
        PazzleData.RankScore = [0, 1000, 2000, 4000, 8000];
        var panel = SceneObject.Find<PazzlePanelInfo>();
        panel.SetRankGauge(9000);
        panel.SetRankGauge(score);
        Assert.Equal(rank, panel.RankIcon.FirstOrDefault(static icon => icon.Active)?.Name ?? "-");
        Assert.Equal(bands, string.Join(' ', panel.RankGauge.Index().Where(static band => band.Item.Self.Active).Select(static band => $"{band.Index}:{band.Item.Width}")));
    }

    [Fact]
    public void Present_boxes_show_their_rarity_and_count()
    {
        using var host = new TestHost("PazzleGame");
        var panel = SceneObject.Find<PazzlePanelInfo>();
        panel.DspOnPresentBox(2, 4, 0);
        panel.DspOnPresentBox(1, 3, 12);
        panel.DspOnPresentBox(4, 1, 1);
        Assert.Equal("- PZL_info_box_3 PZL_info_box_4 -", string.Join(' ', panel.PresentBox.Select(static box => box.Self.Active ? box.SpriteName : "-")));
        Assert.Equal("- 12 - -", string.Join(' ', panel.PresentBoxCnt.Select(static count => count.Self.Active ? count.Text : "-")));
    }

    [Fact]
    public void The_last_five_seconds_are_shown_and_the_last_three_spoken()
    {
        using var host = new TestHost("PazzleGame");
        var front = SceneObject.Find<PazzlePanelFront>();
        var seen = new List<string>();
        host.PlayedClips.Clear();
        for (int sec = 6; sec >= 0; sec--)
        {
            front.PlayCountDown(sec);
            host.Frames();
            seen.Add(front.LabelCountDown.Self.Active ? front.LabelCountDown.Text : "-");
        }
        Assert.Equal("- 5 4 3 2 1 -", string.Join(' ', seen));
        Assert.Equal(3, host.PlayedClips.Count(static name => name.Contains("VO_COUNT_")));
    }

    [Fact]
    public void A_new_animation_replaces_the_old_one()
    {
        using var stage = new RunningStage();
        var (host, front) = (stage.Host, SceneObject.Find<PazzlePanelFront>());
        int started = 0;
        front.PlayAnim(PazzlePanelFront.AnimType.FINISH, () => Assert.Fail("It was replaced."));
        front.PlayAnim(PazzlePanelFront.AnimType.START, () => started++);
        Assert.Equal((true, false), (front.AnimArray[0].Self.Active, front.AnimArray[1].Self.Active));
        host.Until(() => !front.IsPlayAnim());
        host.Frames(5);
        Assert.Equal((1, false), (started, front.AnimArray[0].Self.Active));
    }

    [Fact]
    public void A_restarted_score_trail_still_runs_its_first_callback()
    {
        using var host = new TestHost("PazzleGame");
        var locus = SceneObject.Find<PazzleLocus>();
        string done = "";
        locus.PlayScore(Vector2.Zero, () => done += "a");
        host.Frames(5);
        locus.PlayScore(Vector2.Zero, () => done += "b");
        Assert.Equal("a", done);
        host.Until(() => !locus.LocusScore.IsPlay());
        Assert.Equal("ab", done);
    }

    [Fact]
    public void No_trail_starts_while_all_trails_are_flying()
    {
        using var host = new TestHost("PazzleGame");
        var locus = SceneObject.Find<PazzleLocus>();
        int arrived = 0;
        Assert.False(locus.Play(Vector2.Zero, PazzleLocus.PosType.VALUE, () => arrived++));
        for (int i = 0; i < locus.LocusArray.Length; i++)
            Assert.True(locus.Play(Vector2.Zero, PazzleLocus.PosType.COIN, () => arrived++));
        Assert.False(locus.Play(Vector2.Zero, PazzleLocus.PosType.COIN, () => arrived++));
        host.Until(() => !locus.IsPlay());
        Assert.Equal(locus.LocusArray.Length, arrived);
    }

    [Theory]
    [InlineData("", 300)]
    [InlineData("10", 600)]
    [InlineData("0", 0)]
    public void The_pause_button_returns_after_a_delay(string seconds, int frames)
    {
        using var stage = new RunningStage(() => MasterTables.Load(new() { masterGameConfig = [new() { name = "pause_limit_release_time", value = seconds }] }));
        var (host, pause) = (stage.Host, SceneObject.Find<PazzlePause>());
        host.Tap("ButtonPause");
        pause.PushClose();
        host.Until(() => !pause.Root.Active);
        int waited = 0;
        for (; !pause.PauseButton.Active && waited <= 600; waited++)
            host.Frames();
        Assert.Equal(frames, waited);
    }

    [Fact]
    public void The_debug_panel_changes_the_rules()
    {
        using var stage = new RunningStage();
        var (host, score) = (stage.Host, SceneObject.Find<PazzleScore>());
        SceneObject.Find<PazzleManager>().OpenSetup();
        host.Frames();
        host.Tap("InputEraseMin");
        Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: Key.Backspace));
        host.Frames();
        host.Type("InputEraseMin", "2");
        host.Tap("RootSetup/next");
        host.Tap("RootSetup/next");
        host.Type("note_score_2", "5");
        host.Tap("RootSetup/next");
        host.Type("rank_score_1", "0");
        host.Tap("RootSetup/close");
        Assert.Equal(2, stage.Board.BlockEraseMin);
        Assert.Equal((8005, 100_000), (score.GetScoreAdd(2, PazzleBlock.BlockType.BOMB, -1), score.RankScoreList[0]));
        Assert.False(SceneObject.Find<PazzleTensionGauge>().CheckBonusMode());
    }
}
