namespace Velmira.Tests.Puzzle;

public sealed class StageClockTests : IDisposable
{
    readonly PuzzleStage stage = new();

    string ShownSeconds => stage.Host.Text("LabelGameSec");

    public void Dispose() => stage.Dispose();

    [Fact]
    public void The_clock_counts_down_to_zero_and_reports_its_end_once()
    {
        int endCount = 0;
        stage.Time.Init(3, () => endCount++);

        // The number changes after a full second.
        stage.Host.RunFrames(59);
        Assert.Equal("3", ShownSeconds);
        stage.Host.RunFrames(3);
        Assert.Equal("2", ShownSeconds);

        stage.Host.RunFrames(300);
        Assert.Equal("0", ShownSeconds);
        Assert.Equal(0, stage.Time.GameSec);
        Assert.Equal(1, endCount);
    }

    [Fact]
    public void The_clock_shows_at_most_99_seconds()
    {
        stage.Time.Init(120, null);
        Assert.Equal("99", ShownSeconds);
    }

    [Fact]
    public void The_clock_stands_still_during_a_pause()
    {
        stage.Time.Init(3, null);

        kx_u.SetPause(true);
        stage.Host.RunFrames(200);

        Assert.Equal(3, stage.Time.GameSec);
    }

    [Fact]
    public void A_skill_stops_the_clock_for_a_while()
    {
        stage.Time.Init(3, null);

        stage.Time.SetStopSec(1, null);
        stage.Host.RunFrames(59);
        Assert.Equal(3, stage.Time.GameSec);

        stage.Host.RunFrames(60);
        Assert.Equal(2, stage.Time.GameSec, 0.1f);
    }

    [Fact]
    public void Stopping_the_clock_again_replaces_the_first_stop()
    {
        var endedStops = new List<string>();

        stage.Time.SetStopSec(1, () => endedStops.Add("first"));
        stage.Time.SetStopSec(1, () => endedStops.Add("second"));
        Assert.Equal(["first"], endedStops);

        stage.Host.RunFrames(59);
        Assert.Equal(["first"], endedStops);
        stage.Host.RunFrames(2);
        Assert.Equal(["first", "second"], endedStops);
    }

    /// <param name="expectedCount">None appears at the start or at the end.</param>
    [Theory]
    [InlineData(60, 3)]
    [InlineData(45, 2)]
    [InlineData(30, 1)]
    public void A_supporter_appears_every_fifteen_seconds(int stageSeconds, int expectedCount)
    {
        int countBefore = CountSupporters();
        stage.Time.Init(stageSeconds, null);

        stage.Host.RunFrames(60 * stageSeconds);

        Assert.Equal(expectedCount, CountSupporters() - countBefore);

        // Each supporter is logged.
        int CountSupporters() => stage.Host.LogLines.Count(static line => line.StartsWith("PlayFriendTelop"));
    }
}
