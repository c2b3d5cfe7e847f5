using System.Numerics;

namespace Velmira.Tests.Framework;

/// <summary>A trail is a moving sprite that leaves copies behind.</summary>
public sealed class TrailTests : IDisposable
{
    readonly TestHost host = new("TestTrail");
    readonly kx_UiSpriteLocus trail = SceneObject.Find<kx_UiSpriteLocus>();

    public void Dispose() => host.Dispose();

    [Fact]
    public void Trail_sprite_is_visible_until_it_reaches_its_target()
    {
        var sprite = host.Get("Trail/Main");
        int arrivals = 0;
        trail.SetEndCallback(() => arrivals++, call_before: false);
        Assert.False(sprite.Active);

        trail.Play(Vector2.Zero, new Vector2(300, 0));
        // The sprite is already moving, so this has no effect.
        trail.Play(Vector2.Zero, new Vector2(0, 999));

        const int MoveFrames = 60;
        host.RunFrames(MoveFrames - 1);
        Assert.True(sprite.Active);
        Assert.Equal(0, arrivals);

        host.RunFrames();
        Assert.False(trail.IsPlay());
        Assert.Equal(1, arrivals);
        Assert.Equal(new Vector3(300, 0, 0), sprite.Position);
    }

    [Fact]
    public void Trail_leaves_copies_that_move_a_little_further_and_disappear()
    {
        const int Distance = 300;
        var red = new Color(1, 0, 0);
        trail.SetColor(red);

        trail.Play(Vector2.Zero, new Vector2(Distance, 0));

        int framesUntilFirstCopy = (int)MathF.Round(trail.PutSec * 60);
        host.RunFrames(framesUntilFirstCopy);
        var copy = host.Get("locus_0");
        Assert.True(copy.Active);
        Assert.Equal(red, copy.Get<Sprite>().Color);

        float distanceBetweenCopies = Distance * trail.PutSec / trail.MoveSec;
        float startX = copy.Position.X;
        const int CopyLifetimeFrames = 12;
        host.RunFrames(CopyLifetimeFrames - 1);
        Assert.InRange(copy.Position.X - startX, 1, distanceBetweenCopies);

        host.RunUntil(() => !trail.IsPlay());
        host.RunFrames(CopyLifetimeFrames);
        Assert.DoesNotContain(trail.Self.Children, static child => child.Active);
    }
}
