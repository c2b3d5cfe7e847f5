namespace Velmira.Tests;

/// <summary>Tests the command-line option <c>--walk</c>, which plays a list of taps.</summary>
public class WalkTests
{
    [Fact]
    public void Quitting_before_the_last_step_fails_the_walk()
    {
        using var host = new TestHost();
        var walk = CreateWalk("""
            # A comment
            wait 0
            see Ground
            """);

        // The walk is still waiting for "Ground", so it would fail if the game quit now.
        Assert.True(walk.RunFrame());
        Assert.Equal("The game ended before \"see Ground\".", walk.Failure);

        new SceneObject("Ground");
        Assert.False(walk.RunFrame());
        Assert.Null(walk.Failure);
    }

    [Fact]
    public void An_error_fails_the_walk_even_after_the_last_step()
    {
        using var host = new TestHost { AllowErrors = true };
        var walk = CreateWalk("wait 0");
        Assert.False(walk.RunFrame(), "The walk must be over.");

        Log.Error("a late error");

        Assert.Equal("a late error", walk.Failure);
    }

    [Fact]
    public void Tap_skips_an_object_without_a_collider_if_a_button_has_the_same_name()
    {
        using var host = new TestHost("Demo");
        host.Get("Title").Name = "Play";
        host.RunFrames();
        var walk = CreateWalk("tap Play");

        walk.RunFrame();

        Assert.Null(walk.Failure);
    }

    static Walkthrough CreateWalk(string steps)
    {
        string file = Path.Combine(Files.Folder, "test.walk");
        File.WriteAllText(file, steps);
        return new Walkthrough(file);
    }
}
