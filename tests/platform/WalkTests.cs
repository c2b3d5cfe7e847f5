namespace Velmira.Tests;

/// <summary>Tests when <c>--walk</c> reports a game as failed.</summary>
public class WalkTests
{
    [Fact]
    public void A_game_that_quits_or_stumbles_on_its_walk_has_failed()
    {
        using var host = new TestHost { AllowErrors = true };
        string file = Path.Combine(Files.Folder, "test.walk");
        File.WriteAllText(file, "# Nothing but\nwait 0\nsee Ground");
        var walk = new Walk(file);
        Assert.True(walk.Step());
        Assert.Equal("The game ended before \"see Ground\".", walk.Failure);
        new SceneObject("Ground");
        Assert.False(walk.Step());
        Assert.Null(walk.Failure);
        Log.Error("a late fault");
        Assert.Equal("a late fault", walk.Failure);
    }
}
