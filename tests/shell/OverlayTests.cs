using static Velmira.CommonLoading;

namespace Velmira.Tests.Shell;

public class OverlayTests
{
    [Fact]
    public void Loading_indicator_appears_only_for_slow_requests()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var loading = CommonLoading.Instance;
        loading.Open(ScreenType.NORMAL_LOADING);
        loading.Open(ScreenType.DATA_COMMUNICATION);
        loading.Close(ScreenType.DATA_COMMUNICATION);

        host.RunFrames(17);
        Assert.True(loading.DataCommunication.IsShown);
        Assert.False(loading.Sign.IsShown);
        host.RunUntil(() => !loading.DataCommunication.IsShown, 3);
        Assert.True(loading.NormalLoading.IsShown);
        Assert.False(loading.Sign.IsShown);

        loading.Open(ScreenType.DATA_COMMUNICATION);
        host.RunUntil(() => loading.Sign.IsShown, 20);
        loading.Close(ScreenType.DATA_COMMUNICATION);
        host.RunFrames(17);
        Assert.True(loading.Sign.IsShown);
        host.RunUntil(() => !loading.DataCommunication.IsShown, 3);

        // Opening a panel again cancels a pending close.
        loading.Close(ScreenType.NORMAL_LOADING);
        loading.Open(ScreenType.NORMAL_LOADING);
        host.RunFrames(60);
        Assert.True(loading.NormalLoading.IsShown);
    }

    [Theory]
    [InlineData("PazzleGame", "RootBgFeverEarly", "RootBgFeverEarly")]
    [InlineData("Vote", "VotingRoot", "VotingRoot/shade")]
    public void Full_screen_changes_always_fade_in(string scene, string path, string fadingPath)
    {
        using var host = new TestHost(scene);
        host.RunFrames(60);
        for (int i = 0; i < 2; i++)
        {
            host.Get(path).SetActive(true);
            host.RunFrames();
            Assert.InRange(host.Get(fadingPath).Get<Widget>().Alpha, 0, 0.2f);
            host.RunFrames(20);
            Assert.InRange(host.Get(fadingPath).Get<Widget>().Alpha, 0.6f, 1);
            host.Get(path).SetActive(false);
            host.RunFrames();
        }
    }

    [Fact]
    public void Transition_covers_the_screen_during_its_callback()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var transition = CommonSceneChangeFade.Instance;
        var curtain = transition.Curtain;
        float? curtainXInCallback = null;
        Assert.False(transition.IsMove);

        transition.StartMove(0.2f, 0.1f, 0.2f, () => curtainXInCallback = curtain.Position.X);
        host.RunFrames(6);
        Assert.InRange(curtain.Position.X, -899, -1);
        Assert.True(transition.Guard.IsShown);
        host.RunUntil(() => transition.IsCenterStop, 8);
        Assert.Equal(0, curtain.Position.X);
        Assert.NotNull(curtainXInCallback);
        host.RunUntil(() => !transition.IsCenterStop, 7);
        host.RunUntil(() => !transition.IsMove, 13);
        Assert.False(curtain.IsShown);
        Assert.False(transition.Guard.IsShown);
    }

    [Fact]
    public void Transition_can_be_restarted_by_its_callback()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var transition = CommonSceneChangeFade.Instance;
        int restartCount = 0;
        transition.StartMove(0.1f, 0.1f, 0.1f, () => transition.StartMove(0.1f, 0.1f, 0.1f, () => restartCount++));
        host.RunFrames(8);
        Assert.True(transition.IsMove);
        Assert.False(transition.IsCenterStop);
        host.RunUntil(() => !transition.IsMove, 30);
        Assert.Equal(1, restartCount);
    }
}
