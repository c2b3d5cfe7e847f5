namespace Velmira.Tests.Puzzle;

public class IdolDanceTests
{
    [Fact]
    public void Idols_fly_up_before_the_rhythm_game()
    {
        using var host = new TestHost("PazzleGame");
        var dance = SceneObject.Find<PazzleMusicAnim>();
        float[] heights = [.. dance.TexTargetArray.Select(static idol => idol.Self.Position.Y)];
        dance.PlayCharaOut();
        host.RunFrames(31);
        Assert.Equal(heights.Select(static y => y + 800), dance.TexTargetArray.Select(static idol => idol.Self.Position.Y));
    }

    [Fact]
    public void A_dance_step_starts_at_the_idols_current_position()
    {
        using var host = new TestHost("PazzleGame");
        var dance = SceneObject.Find<PazzleMusicAnim>();
        var idol = dance.TexTargetArray[0];
        idol.Self.Position = new(5, 7, 0);
        dance.StartTween(0, idol, new PazzleMusicAnimData { Pos = new(10, 0, 0), PosTime = 0.25f, Scale = new(2), ScaleTime = 0.5f, Rot = new(0, 0, 9) });
        host.RunFrames(15);
        Assert.Equal(new(15, 7, 0), idol.Self.Position);
        Assert.Equal(0, idol.Self.Angles.Z);
        Assert.InRange(idol.Self.Scale.X, 1.1f, 1.9f);
    }
}
