using static Velmira.CommonLoading;

namespace Velmira.Tests.Shell;

/// <summary>Tests the loading overlay, full-screen effects and the transition between two panels.</summary>
public class OverlayTests
{
    /// <summary>Minimum time that the panel for server requests and its loading indicator are shown.</summary>
    const int MinFrames = 18;

    [Fact]
    public void Fast_request_blocks_touches_without_a_loading_indicator()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        CommonLoading loading = CommonLoading.Instance;

        loading.Open(ScreenType.DATA_COMMUNICATION);
        loading.Close(ScreenType.DATA_COMMUNICATION);

        host.RunFrames(MinFrames - 1);
        Assert.True(loading.DataCommunication.IsShown);
        Assert.False(loading.Sign.IsShown);

        host.RunFrames(3);
        Assert.False(loading.DataCommunication.IsShown);
        Assert.False(loading.Sign.IsShown);
    }

    [Fact]
    public void Slow_request_shows_the_loading_indicator_for_a_minimum_time()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        CommonLoading loading = CommonLoading.Instance;
        loading.Open(ScreenType.DATA_COMMUNICATION);
        host.RunUntil(() => loading.Sign.IsShown, MinFrames + 2);

        loading.Close(ScreenType.DATA_COMMUNICATION);

        host.RunFrames(MinFrames - 1);
        Assert.True(loading.Sign.IsShown);

        host.RunFrames(3);
        Assert.False(loading.Sign.IsShown);
        Assert.False(loading.DataCommunication.IsShown);
    }

    [Fact]
    public void Closing_one_loading_panel_does_not_close_the_other()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        CommonLoading loading = CommonLoading.Instance;
        loading.Open(ScreenType.NORMAL_LOADING);
        loading.Open(ScreenType.DATA_COMMUNICATION);

        loading.Close(ScreenType.DATA_COMMUNICATION);
        host.RunUntil(() => !loading.DataCommunication.IsShown);

        Assert.True(loading.NormalLoading.IsShown);
    }

    [Fact]
    public void Opening_a_loading_panel_cancels_its_pending_close()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        CommonLoading loading = CommonLoading.Instance;
        loading.Open(ScreenType.NORMAL_LOADING);
        loading.Close(ScreenType.NORMAL_LOADING);

        loading.Open(ScreenType.NORMAL_LOADING);
        host.RunFrames(60);

        Assert.True(loading.NormalLoading.IsShown);
    }

    /// <param name="fadingPart">Path of the part of the effect that fades in.</param>
    [Theory]
    [InlineData("PazzleGame", "RootBgFeverEarly", "RootBgFeverEarly")]
    [InlineData("Vote", "VotingRoot", "VotingRoot/shade")]
    public void Full_screen_effects_fade_in_every_time_they_are_shown(string scene, string effect, string fadingPart)
    {
        using var host = new TestHost(scene);
        host.RunFrames(60);
        var widget = host.Get(fadingPart).Get<Widget>();

        for (int time = 1; time <= 2; time++)
        {
            host.Get(effect).SetActive(true);
            host.RunFrames();
            Assert.InRange(widget.Alpha, 0, 0.2f);

            host.RunFrames(20);
            Assert.InRange(widget.Alpha, 0.6f, 1);

            host.Get(effect).SetActive(false);
            host.RunFrames();
        }
    }

    [Fact]
    public void Transition_calls_back_when_the_curtain_covers_the_screen()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        CommonSceneChangeFade transition = CommonSceneChangeFade.Instance;
        int callbackCount = 0;

        transition.StartMove(in_time: 0.2f, stop_time: 0.1f, out_time: 0.2f, () => callbackCount++);
        host.RunFrames(6);
        Assert.True(transition.Curtain.Position.X < 0, "The curtain should still be moving in from the left.");
        Assert.Equal(0, callbackCount);

        host.RunUntil(() => transition.IsCenterStop);
        Assert.Equal(0, transition.Curtain.Position.X);
        Assert.Equal(1, callbackCount);
    }

    [Fact]
    public void Transition_blocks_touches_until_the_curtain_covers_the_screen()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        CommonSceneChangeFade transition = CommonSceneChangeFade.Instance;

        transition.StartMove(in_time: 0.2f, stop_time: 0.1f, out_time: 0.2f, center_stop_callback: null);
        host.RunFrames();
        Assert.True(transition.Guard.IsShown);

        host.RunUntil(() => transition.IsCenterStop);
        Assert.False(transition.Guard.IsShown);
    }

    [Fact]
    public void Each_part_of_the_transition_takes_the_given_time()
    {
        const int InFrames = 12, StopFrames = 6, OutFrames = 18, Tolerance = 1;
        using var host = new TestHost("TestSystem", "RoomA");
        CommonSceneChangeFade transition = CommonSceneChangeFade.Instance;
        Assert.False(transition.IsMove);

        transition.StartMove(InFrames * Clock.FrameLength, StopFrames * Clock.FrameLength, OutFrames * Clock.FrameLength, null);

        AssertFramesUntil(() => transition.IsCenterStop, InFrames);
        AssertFramesUntil(() => !transition.IsCenterStop, StopFrames);
        AssertFramesUntil(() => !transition.IsMove, OutFrames);
        Assert.False(transition.Curtain.IsShown);

        void AssertFramesUntil(Func<bool> condition, int expectedFrames)
        {
            int startFrame = Clock.Frame;
            host.RunUntil(condition);
            Assert.InRange(Clock.Frame - startFrame, expectedFrames - Tolerance, expectedFrames + Tolerance);
        }
    }

    [Fact]
    public void Transition_can_be_restarted_by_its_callback()
    {
        using var host = new TestHost("TestSystem", "RoomA");
        CommonSceneChangeFade transition = CommonSceneChangeFade.Instance;
        int firstCallbackCount = 0, secondCallbackCount = 0;

        StartTransition(() =>
        {
            firstCallbackCount++;
            StartTransition(() => secondCallbackCount++);
        });
        host.RunUntil(() => firstCallbackCount == 1);
        Assert.True(transition.IsMove);
        Assert.False(transition.IsCenterStop);

        host.RunUntil(() => !transition.IsMove);
        Assert.Equal(1, firstCallbackCount);
        Assert.Equal(1, secondCallbackCount);

        void StartTransition(Action callback) => transition.StartMove(in_time: 0.1f, stop_time: 0.1f, out_time: 0.1f, callback);
    }
}
