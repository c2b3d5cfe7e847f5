using static Velmira.CommonLoading;

namespace Velmira.Tests.Shell;

public class OverlayTests
{
    [Fact]
    public void Only_a_slow_answer_is_told_but_touches_wait_for_each()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var loading = CommonLoading.Instance;
        loading.Open(ScreenType.NORMAL_LOADING);
        loading.Open(ScreenType.DATA_COMMUNICATION);
        loading.Close(ScreenType.DATA_COMMUNICATION);

        host.Frames(17);
        Assert.Equal((true, false), (loading.DataCommunication.Shown, loading.Sign.Shown));
        host.Until(() => !loading.DataCommunication.Shown, 3);
        Assert.Equal((true, false), (loading.NormalLoading.Shown, loading.Sign.Shown));

        loading.Open(ScreenType.DATA_COMMUNICATION);
        host.Until(() => loading.Sign.Shown, 20);
        loading.Close(ScreenType.DATA_COMMUNICATION);
        host.Frames(17);
        Assert.True(loading.Sign.Shown);
        host.Until(() => !loading.DataCommunication.Shown, 3);

        // A new request takes back the close of the last one.
        loading.Close(ScreenType.NORMAL_LOADING);
        loading.Open(ScreenType.NORMAL_LOADING);
        host.Frames(60);
        Assert.True(loading.NormalLoading.Shown);
    }

    [Theory]
    [InlineData("PazzleGame", "RootBgFeverEarly", "RootBgFeverEarly")]
    [InlineData("Vote", "VotingRoot", "VotingRoot/shade")]
    public void What_changes_the_whole_screen_fades_in_every_time(string scene, string comes, string fades)
    {
        using var host = new TestHost(scene);
        host.Frames(60);
        for (int time = 0; time < 2; time++)
        {
            host.Get(comes).SetActive(true);
            host.Frames();
            Assert.InRange(host.Get(fades).Get<Widget>().Alpha, 0, 0.2f);
            host.Frames(20);
            Assert.InRange(host.Get(fades).Get<Widget>().Alpha, 0.6f, 1);
            host.Get(comes).SetActive(false);
            host.Frames();
        }
    }

    [Fact]
    public void The_curtain_covers_the_screen_while_panels_change()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var curtain = CommonSceneChangeFade.Instance;
        var cloth = curtain.Curtain;
        float? covered = null;
        Assert.False(curtain.IsMove);

        curtain.StartMove(0.2f, 0.1f, 0.2f, () => covered = cloth.Position.X);
        host.Frames(6);
        Assert.InRange(cloth.Position.X, -899, -1);
        Assert.True(curtain.Guard.Shown);
        host.Until(() => curtain.IsCenterStop, 8);
        Assert.Equal(0, cloth.Position.X);
        Assert.NotNull(covered);
        host.Until(() => !curtain.IsCenterStop, 7);
        host.Until(() => !curtain.IsMove, 13);
        Assert.False(cloth.Shown || curtain.Guard.Shown);
    }

    [Fact]
    public void A_curtain_started_by_its_own_callback_begins_again()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var curtain = CommonSceneChangeFade.Instance;
        int second = 0;
        curtain.StartMove(0.1f, 0.1f, 0.1f, () => curtain.StartMove(0.1f, 0.1f, 0.1f, () => second++));
        host.Frames(8);
        Assert.Equal((true, false), (curtain.IsMove, curtain.IsCenterStop));
        host.Until(() => !curtain.IsMove, 30);
        Assert.Equal(1, second);
    }
}
