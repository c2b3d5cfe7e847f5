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
    public void A_skill_stops_the_clock_and_its_second_use_replaces_the_first()
    {
        var endedUses = new List<string>();
        stage.Time.Init(3, null);

        stage.Time.SetStopSec(1, () => endedUses.Add("first"));
        stage.Time.SetStopSec(1, () => endedUses.Add("second"));
        Assert.Equal(["first"], endedUses);

        stage.Host.RunFrames(59);
        Assert.Equal(["first"], endedUses);
        stage.Host.RunFrames(2);
        Assert.Equal(["first", "second"], endedUses);
        Assert.InRange(stage.Time.GameSec, 2.9f, 3);
    }

    /// <summary>The first supporter appears after fifteen seconds. None appears at the end.</summary>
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

        int CountSupporters() => stage.Host.LogLines.Count(static line => line.StartsWith("PlayFriendTelop"));
    }
}
