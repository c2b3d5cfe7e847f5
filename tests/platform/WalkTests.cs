namespace Velmira.Tests;

/// <summary>Tests the command-line option <c>--walk</c>, which plays a list of taps.</summary>
public class WalkTests
{
    [Fact]
    public void Quitting_early_or_logging_an_error_fails_the_walk()
    {
        using var host = new TestHost { AllowErrors = true };
        string file = Path.Combine(Files.Folder, "test.walk");
        File.WriteAllText(file, "# A comment\nwait 0\nsee Ground");
        var walk = new Walkthrough(file);
        Assert.True(walk.RunFrame());
        Assert.Equal("The game ended before \"see Ground\".", walk.Failure);
        new SceneObject("Ground");
        Assert.False(walk.RunFrame());
        Assert.Null(walk.Failure);
        Log.Error("an error after the last step");
        Assert.Equal("an error after the last step", walk.Failure);
    }
}
