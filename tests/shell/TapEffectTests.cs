using System.Numerics;

namespace Velmira.Tests.Shell;

public class TapEffectTests
{
    [Fact]
    public void Effect_appears_briefly_where_the_player_taps()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var effect = SceneObject.Find<TapEffect>();
        var screenCenter = new Vector2(Screen.Width, Screen.Height) / 2;

        host.TapAt(screenCenter + new Vector2(100, 100));
        Assert.True(effect.Get<Sprite>().Enabled);
        Assert.Equal(new Vector3(100, 100, 0), effect.Self.WorldPosition);

        host.RunFrames(30);
        Assert.False(effect.Get<Sprite>().Enabled);
    }

    [Fact]
    public void Effect_does_not_appear_for_drags_or_during_a_pause()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var effect = SceneObject.Find<TapEffect>();
        host.Drag(new(100, 100), new(100, 500), 20);
        Assert.False(effect.Get<Sprite>().Enabled);

        Clock.Scale = 0;
        host.TapAt(new Vector2(100, 100));
        Assert.False(effect.Get<Sprite>().Enabled);
    }
}
