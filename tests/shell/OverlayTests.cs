using static Velmira.CommonLoading;

namespace Velmira.Tests.Shell;

/// <summary>Tests the loading overlay, full-screen effects and the transition between two panels.</summary>
public sealed class OverlayTests : IDisposable
{
    /// <summary>Minimum time that the panel for server requests and its loading indicator are shown.</summary>
    const int MinFrames = 18;

    readonly TestHost host = new("TestSystem", "RoomA");

    static CommonLoading Loading => CommonLoading.Instance;

    static CommonSceneChangeFade Transition => CommonSceneChangeFade.Instance;

    public void Dispose() => host.Dispose();

    [Fact]
    public void Fast_request_blocks_touches_without_a_loading_indicator()
    {
        Loading.Open(ScreenType.DATA_COMMUNICATION);
        Loading.Close(ScreenType.DATA_COMMUNICATION);

        host.RunFrames(MinFrames - 1);
        Assert.True(Loading.DataCommunication.IsShown);
        Assert.False(Loading.Sign.IsShown);

        host.RunFrames(3);
        Assert.False(Loading.DataCommunication.IsShown);
        Assert.False(Loading.Sign.IsShown);
    }

    [Fact]
    public void Slow_request_shows_the_loading_indicator_for_a_minimum_time()
    {
        Loading.Open(ScreenType.DATA_COMMUNICATION);
        host.RunUntil(static () => Loading.Sign.IsShown, MinFrames + 2);

        Loading.Close(ScreenType.DATA_COMMUNICATION);

        host.RunFrames(MinFrames - 1);
        Assert.True(Loading.Sign.IsShown);

        host.RunFrames(3);
        Assert.False(Loading.Sign.IsShown);
        Assert.False(Loading.DataCommunication.IsShown);
    }

    [Fact]
    public void Closing_one_loading_panel_does_not_close_the_other()
    {
        Loading.Open(ScreenType.NORMAL_LOADING);
        Loading.Open(ScreenType.DATA_COMMUNICATION);

        Loading.Close(ScreenType.DATA_COMMUNICATION);
        host.RunUntil(static () => !Loading.DataCommunication.IsShown);

        Assert.True(Loading.NormalLoading.IsShown);
    }

    [Fact]
    public void Opening_a_loading_panel_cancels_its_pending_close()
    {
        Loading.Open(ScreenType.NORMAL_LOADING);
        Loading.Close(ScreenType.NORMAL_LOADING);

        Loading.Open(ScreenType.NORMAL_LOADING);
        host.RunFrames(60);

        Assert.True(Loading.NormalLoading.IsShown);
    }

    /// <param name="fadingPart">Path of the part of the effect that fades in.</param>
    [Theory]
    [InlineData("PazzleGame", "RootBgFeverEarly", "RootBgFeverEarly")]
    [InlineData("Vote", "VotingRoot", "VotingRoot/shade")]
    public void Full_screen_effects_fade_in_every_time_they_are_shown(string scene, string effect, string fadingPart)
    {
        Scenes.Load(scene);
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
        int callbackCount = 0;

        StartTransition(() => callbackCount++);
        host.RunFrames(6);
        Assert.True(Transition.Curtain.Position.X < 0, "The curtain should still be moving in from the left.");
        Assert.Equal(0, callbackCount);

        host.RunUntil(static () => Transition.IsCenterStop);
        Assert.Equal(0, Transition.Curtain.Position.X);
        Assert.Equal(1, callbackCount);
    }

    [Fact]
    public void Transition_blocks_touches_until_the_curtain_covers_the_screen()
    {
        StartTransition();
        host.RunFrames();
        Assert.True(Transition.Guard.IsShown);

        host.RunUntil(static () => Transition.IsCenterStop);
        Assert.False(Transition.Guard.IsShown);
    }

    [Fact]
    public void Each_part_of_the_transition_takes_the_given_time()
    {
        const int InFrames = 12, StopFrames = 6, OutFrames = 18, Tolerance = 1;
        Assert.False(Transition.IsMove);

        Transition.StartMove(InFrames * Clock.FrameLength, StopFrames * Clock.FrameLength, OutFrames * Clock.FrameLength, null);

        AssertFramesUntil(static () => Transition.IsCenterStop, InFrames);
        AssertFramesUntil(static () => !Transition.IsCenterStop, StopFrames);
        AssertFramesUntil(static () => !Transition.IsMove, OutFrames);
        Assert.False(Transition.Curtain.IsShown);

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
        int firstCallbackCount = 0, secondCallbackCount = 0;

        StartTransition(() =>
        {
            firstCallbackCount++;
            StartTransition(() => secondCallbackCount++);
        });
        host.RunUntil(() => firstCallbackCount == 1);
        Assert.True(Transition.IsMove);
        Assert.False(Transition.IsCenterStop);

        host.RunUntil(static () => !Transition.IsMove);
        Assert.Equal(1, firstCallbackCount);
        Assert.Equal(1, secondCallbackCount);
    }

    static void StartTransition(Action? callback = null) => Transition.StartMove(in_time: 0.2f, stop_time: 0.1f, out_time: 0.2f, callback);
}
