using System.Numerics;

namespace Velmira.Tests.Puzzle;

/// <summary>Tests the idols' movements on the stage above the board.</summary>
public sealed class IdolDanceTests : IDisposable
{
    readonly TestHost host = new("PazzleGame");
    readonly PazzleMusicAnim dance = SceneObject.Find<PazzleMusicAnim>();

    public void Dispose() => host.Dispose();

    [Fact]
    public void Idols_fly_up_before_the_rhythm_game()
    {
        const int Distance = 800;
        float[] heightsBefore = GetHeights();

        dance.PlayCharaOut();
        // The flight takes half a second.
        host.RunFrames(31);

        Assert.Equal(heightsBefore.Select(static y => y + Distance), GetHeights());

        float[] GetHeights() => [.. dance.TexTargetArray.Select(static idol => idol.Self.Position.Y)];
    }

    [Fact]
    public void A_dance_step_starts_at_the_idols_current_position()
    {
        Vector3 start = new(5, 7, 0), offset = new(10, 0, 0);
        var idol = dance.TexTargetArray[0];
        idol.Self.Position = start;

        dance.StartTween(0, idol, new PazzleMusicAnimData { Pos = offset, PosTime = 0.25f });
        // Wait until the step is complete.
        host.RunFrames(15);

        Assert.Equal(start + offset, idol.Self.Position);
    }

    [Fact]
    public void Each_part_of_a_dance_step_has_its_own_duration()
    {
        var idol = dance.TexTargetArray[0];
        // A part with a duration of 0 is skipped.
        var growWithoutTurning = new PazzleMusicAnimData { Scale = new(2), ScaleTime = 0.5f, Rot = new(0, 0, 9), RotTime = 0 };

        dance.StartTween(0, idol, growWithoutTurning);
        // After a quarter of a second, the idol is still growing.
        host.RunFrames(15);

        Assert.InRange(idol.Self.Scale.X, 1.1f, 1.9f);
        Assert.Equal(0, idol.Self.Angles.Z);
    }
}
