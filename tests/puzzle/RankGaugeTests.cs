using System.Numerics;
using net;

namespace Velmira.Tests.Puzzle;

/// <summary>Tests the gauge of the reached rank, along which an idol's face moves.</summary>
public sealed class RankGaugeTests : IDisposable
{
    // The gauge is 400 units wide and ends to the right of the screen's center, which is at 0.
    const int GaugeWidth = 400, GaugeEnd = 200, FaceWidth = 51, ScreenEnd = 320;

    static readonly MasterStage Stage = new()
    {
        rank_c_like_point = 1000, rank_b_like_point = 2000, rank_a_like_point = 4000, rank_s_like_point = 8000,
    };

    readonly TestHost host = new("TestEmpty");
    readonly ClearGaugeController gauge = new SceneObject("Gauge").Add<ClearGaugeController>();

    public RankGaugeTests()
    {
        gauge.GaugeMask = CreateWidget("Mask", GaugeWidth, GaugeEnd);
        gauge.CharaFace = CreateWidget("Face", FaceWidth, x: 0);
    }

    /// <summary>From 0 for a full gauge to 1 for an empty one.</summary>
    float UnfilledPart => gauge.GaugeMask.Scale.X;

    float FaceLeft => gauge.CharaFace.Position.X;

    float FaceCenter => FaceLeft + (FaceWidth / 2);

    public void Dispose() => host.Dispose();

    [Theory]
    [InlineData(0, 0)]
    [InlineData(500, 0.5f)]
    [InlineData(1500, 1.5f)]
    [InlineData(3000, 2.5f)]
    [InlineData(6000, 3.5f)]
    [InlineData(8000, 4)]
    [InlineData(9000, 4)]
    public void Every_rank_fills_a_quarter_of_the_gauge(int score, float expectedQuarters) =>
        Assert.Equal(expectedQuarters / 4, gauge.CalcGauge(Stage, score));

    [Fact]
    public void A_rank_with_a_threshold_of_0_is_reached_at_the_start()
    {
        var stage = new MasterStage { rank_c_like_point = 0, rank_b_like_point = 10, rank_a_like_point = 20, rank_s_like_point = 30 };
        Assert.Equal(1f / 4, gauge.CalcGauge(stage, score: 0));
    }

    [Fact]
    public void The_center_of_the_face_marks_the_end_of_the_filled_part()
    {
        gauge.SetClearScore(Stage, Stage.rank_b_like_point);
        Assert.Equal(0.5f, UnfilledPart);
        Assert.Equal(GaugeEnd - (GaugeWidth / 2), FaceCenter);

        gauge.SetClearScore(Stage, Stage.rank_s_like_point);
        Assert.Equal(0, UnfilledPart);
        Assert.Equal(GaugeEnd, FaceCenter);
    }

    [Theory]
    [InlineData(0, "Cまで、あと♥1,000")]
    [InlineData(1000, "Bまで、あと♥1,000")]
    [InlineData(7999, "Sまで、あと♥1")]
    [InlineData(8000, "")]
    public void A_label_shows_how_many_points_the_next_rank_needs(int score, string expected)
    {
        gauge.NextRank = new SceneObject("NextRank").Add<Label>();
        gauge.SetClearScore(Stage, score);
        Assert.Equal(expected, gauge.NextRank.Text);
    }

    [Fact]
    public void The_face_does_not_leave_the_screen()
    {
        // Without a limit, this would move the face off the screen.
        gauge.pieceOffset = 200;
        gauge.SetClearScore(Stage, Stage.rank_s_like_point);
        Assert.Equal(ScreenEnd - FaceWidth, FaceLeft);
    }

    [Fact]
    public void A_stage_without_ranks_leaves_the_gauge_unchanged()
    {
        gauge.SetClearScore(new MasterStage(), 5000);

        Assert.Equal(1, UnfilledPart);
        Assert.Equal(0, FaceLeft);
    }

    [Fact]
    public void The_gauge_can_fill_gradually()
    {
        // Rank B fills half of the gauge.
        gauge.GaugeAnimation(Stage, Stage.rank_b_like_point, time: 1);
        Assert.Equal(1, UnfilledPart);

        host.RunFrames(30);
        Assert.Equal(0.75f, UnfilledPart, 0.02f);
        host.RunFrames(40);
        Assert.Equal(0.5f, UnfilledPart);
    }

    static SceneObject CreateWidget(string name, int width, float x)
    {
        var widget = new SceneObject(name) { Position = new Vector3(x, 0, 0) };
        widget.Add<Sprite>().Width = width;
        return widget;
    }
}
