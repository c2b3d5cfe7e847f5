using System.Numerics;

namespace Velmira.Tests.Shell;

public class TapEffectTests
{
    [Fact]
    public void Stars_burst_where_the_player_taps_and_only_there()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var burst = SceneObject.Find<TapEffect>();
        host.Drag(new(100, 100), new(100, 500), 20);
        Assert.False(burst.Get<Sprite>().Enabled);

        host.TapAt(new Vector2(420, 668));
        Assert.True(burst.Get<Sprite>().Enabled);
        Assert.Equal(new Vector3(100, 100, 0), burst.Self.WorldPosition);
        host.Frames(30);
        Assert.False(burst.Get<Sprite>().Enabled);

        Clock.Scale = 0;
        host.TapAt(new Vector2(420, 668));
        Assert.False(burst.Get<Sprite>().Enabled);
    }
}
