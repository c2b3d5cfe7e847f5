using System.Numerics;

namespace Velmira.Tests.Shell;

public class TapEffectTests
{
    [Fact]
    public void Tap_effect_appears_only_for_taps()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var effect = SceneObject.Find<TapEffect>();
        host.Drag(new(100, 100), new(100, 500), 20);
        Assert.False(effect.Get<Sprite>().Enabled);

        host.TapAt(new Vector2(420, 668));
        Assert.True(effect.Get<Sprite>().Enabled);
        Assert.Equal(new Vector3(100, 100, 0), effect.Self.WorldPosition);
        host.RunFrames(30);
        Assert.False(effect.Get<Sprite>().Enabled);

        Clock.Scale = 0;
        host.TapAt(new Vector2(420, 668));
        Assert.False(effect.Get<Sprite>().Enabled);
    }
}
