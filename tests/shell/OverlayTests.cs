using static Velmira.CommonLoading;

namespace Velmira.Tests.Shell;

public class OverlayTests
{
    /// <summary>Minimum time that the panel for server requests and its indicator are shown.</summary>
    const int MinFrames = 18;

    [Fact]
    public void Fast_request_blocks_touches_without_a_loading_indicator()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var loading = CommonLoading.Instance;
        loading.Open(ScreenType.NORMAL_LOADING);
        loading.Open(ScreenType.DATA_COMMUNICATION);
        loading.Close(ScreenType.DATA_COMMUNICATION);

        host.RunFrames(MinFrames - 1);
        Assert.True(loading.DataCommunication.IsShown);
        Assert.False(loading.Sign.IsShown);

        host.RunUntil(() => !loading.DataCommunication.IsShown, 3);
        Assert.False(loading.Sign.IsShown);
        Assert.True(loading.NormalLoading.IsShown, "The other panel should stay open.");
    }

    [Fact]
    public void Slow_request_shows_the_loading_indicator_for_a_minimum_time()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var loading = CommonLoading.Instance;
        loading.Open(ScreenType.DATA_COMMUNICATION);
        host.RunUntil(() => loading.Sign.IsShown, MinFrames + 2);

        loading.Close(ScreenType.DATA_COMMUNICATION);
        host.RunFrames(MinFrames - 1);
        Assert.True(loading.Sign.IsShown);
        host.RunUntil(() => !loading.DataCommunication.IsShown, 3);
    }

    [Fact]
    public void Opening_a_loading_panel_cancels_its_pending_close()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var loading = CommonLoading.Instance;
        loading.Open(ScreenType.NORMAL_LOADING);
        loading.Close(ScreenType.NORMAL_LOADING);
        loading.Open(ScreenType.NORMAL_LOADING);
        host.RunFrames(60);
        Assert.True(loading.NormalLoading.IsShown);
    }

    [Theory]
    [InlineData("PazzleGame", "RootBgFeverEarly", "RootBgFeverEarly")]
    [InlineData("Vote", "VotingRoot", "VotingRoot/shade")]
    public void Full_screen_effects_fade_in_every_time_they_are_shown(string scene, string path, string fadingPath)
    {
        using var host = new TestHost(scene);
        host.RunFrames(60);
        var fadingWidget = host.Get(fadingPath).Get<Widget>();

        for (int time = 1; time <= 2; time++)
        {
            host.Get(path).SetActive(true);
            host.RunFrames();
            Assert.InRange(fadingWidget.Alpha, 0, 0.2f);
            host.RunFrames(20);
            Assert.InRange(fadingWidget.Alpha, 0.6f, 1);

            host.Get(path).SetActive(false);
            host.RunFrames();
        }
    }

    [Fact]
    public void Transition_calls_back_when_the_curtain_covers_the_screen()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        var transition = CommonSceneChangeFade.Instance;
        var curtain = transition.Curtain;
        int callbackCount = 0;
        Assert.False(transition.IsMove);

        transition.StartMove(in_time: 0.2f, stop_time: 0.1f, out_time: 0.2f, () => callbackCount++);
        host.RunFrames(6);
        Assert.True(curtain.Position.X < 0, "The curtain should still be moving in from the left.");
        Assert.True(transition.Guard.IsShown);
        Assert.Equal(0, callbackCount);

        host.RunUntil(() => transition.IsCenterStop, 8);
        Assert.Equal(0, curtain.Position.X);
        Assert.Equal(1, callbackCount);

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
        int secondCallbackCount = 0;
        transition.StartMove(0.1f, 0.1f, 0.1f, () => transition.StartMove(0.1f, 0.1f, 0.1f, () => secondCallbackCount++));

        // After 6 frames, the first callback has started the second transition.
        host.RunFrames(8);
        Assert.True(transition.IsMove);
        Assert.False(transition.IsCenterStop);

        host.RunUntil(() => !transition.IsMove, 30);
        Assert.Equal(1, secondCallbackCount);
    }
}
