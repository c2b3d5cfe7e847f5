namespace Velmira.Tests.Framework;

public sealed class PauseTests : IDisposable
{
    const int Stopped = 0, NormalSpeed = 1;

    readonly TestHost host = new("TestSystem");

    public void Dispose() => host.Dispose();

    [Fact]
    public void Pause_only_stops_the_clock_on_request()
    {
        kx_u.SetPause(true);
        Assert.True(kx_u.GetPause());
        Assert.Equal(NormalSpeed, Clock.Scale);

        kx_u.SetPause(true, time_stop: true);
        Assert.Equal(Stopped, Clock.Scale);
    }

    [Fact]
    public void Clock_resumes_in_the_next_frame_even_if_it_was_stopped_twice()
    {
        kx_u.SetPause(true, time_stop: true);
        kx_ManageFps.Pause();

        kx_u.SetPause(false, time_stop: true);
        host.RunFrames();

        Assert.False(kx_u.GetPause());
        Assert.Equal(NormalSpeed, Clock.Scale);
    }

    [Fact]
    public void Clock_does_not_resume_if_the_next_pause_starts_in_the_same_frame()
    {
        kx_u.SetPause(true, time_stop: true);

        kx_u.SetPause(false, time_stop: true);
        kx_u.SetPause(true, time_stop: true);
        host.RunFrames(2);

        Assert.Equal(Stopped, Clock.Scale);
    }
}
