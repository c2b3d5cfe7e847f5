using System.Numerics;
using net;

namespace Velmira.Tests.Puzzle;

public class RankGaugeTests
{
    static readonly MasterStage Stage = new()
    {
        rank_c_like_point = 1000, rank_b_like_point = 2000, rank_a_like_point = 4000, rank_s_like_point = 8000,
    };

    [Theory]
    [InlineData(0, 0)]
    [InlineData(500, 0.125)]
    [InlineData(1500, 0.375)]
    [InlineData(3000, 0.625)]
    [InlineData(6000, 0.875)]
    [InlineData(8000, 1)]
    [InlineData(9000, 1)]
    public void Every_rank_fills_a_quarter_of_the_gauge(int score, float expectedRate) =>
        Assert.Equal(expectedRate, new ClearGaugeController().CalcGauge(Stage, score));

    [Fact]
    public void A_rank_with_a_threshold_of_0_is_reached_at_the_start()
    {
        var stageWithoutRankC = new MasterStage { rank_c_like_point = 0, rank_b_like_point = 10, rank_a_like_point = 20, rank_s_like_point = 30 };
        Assert.Equal(0.25f, new ClearGaugeController().CalcGauge(stageWithoutRankC, 0));
    }

    [Fact]
    public void The_face_follows_the_edge_of_the_mask()
    {
        using var host = new TestHost("TestEmpty");
        var gauge = new SceneObject("Gauge").Add<ClearGaugeController>();
        gauge.GaugeMask = CreateWidget("Mask", 400, 200);
        gauge.CharaFace = CreateWidget("Face", 51, 0);
        gauge.SetClearScore(new MasterStage(), 5000);
        Assert.Equal((1, 0), GetScaleAndPosition());
        gauge.SetClearScore(Stage, 2000);
        Assert.Equal((0.5f, -25), GetScaleAndPosition());
        gauge.SetClearScore(Stage, 8000);
        Assert.Equal((0, 175), GetScaleAndPosition());
        gauge.pieceOffset = 200;
        gauge.SetClearScore(Stage, 8000);
        Assert.Equal((0, 320 - 51), GetScaleAndPosition());

        gauge.pieceOffset = 0;
        gauge.GaugeAnimation(Stage, 2000, 1);
        Assert.Equal(1, GetScaleAndPosition().MaskScale);
        host.RunFrames(30);
        Assert.Equal(0.75f, GetScaleAndPosition().MaskScale, 0.02f);
        host.RunFrames(40);
        Assert.Equal((0.5f, -25), GetScaleAndPosition());

        (float MaskScale, float FaceX) GetScaleAndPosition() => (gauge.GaugeMask.Scale.X, gauge.CharaFace.Position.X);
    }

    static SceneObject CreateWidget(string name, int width, float x)
    {
        var widget = new SceneObject(name) { Position = new Vector3(x, 0, 0) };
        widget.Add<Sprite>().Width = width;
        return widget;
    }
}
