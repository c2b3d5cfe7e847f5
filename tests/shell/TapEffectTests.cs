using System.Numerics;

namespace Velmira.Tests.Shell;

public sealed class TapEffectTests : IDisposable
{
    readonly TestHost host = new("TestSystem", "RoomA");

    static TapEffect Effect => SceneObject.Find<TapEffect>();

    static bool IsShown => Effect.Get<Sprite>().Enabled;

    public void Dispose() => host.Dispose();

    [Fact]
    public void Effect_appears_briefly_where_the_player_taps()
    {
        var screenCenter = new Vector2(Screen.Width, Screen.Height) / 2;

        host.TapAt(screenCenter + new Vector2(100, 100));
        Assert.True(IsShown);
        Assert.Equal(new Vector3(100, 100, 0), Effect.Self.WorldPosition);

        host.RunFrames(30);
        Assert.False(IsShown);
    }

    [Fact]
    public void Effect_does_not_appear_for_drags()
    {
        host.Drag(new(100, 100), new(100, 500), frames: 20);

        Assert.False(IsShown);
    }

    [Fact]
    public void Effect_does_not_appear_during_a_pause()
    {
        Clock.Scale = 0;

        host.TapAt(new Vector2(100, 100));

        Assert.False(IsShown);
    }
}
