using kxpackage;

namespace Velmira.Tests.Framework;

public class ClockTests
{
    static readonly DateTime Noon = new(2018, 4, 1, 12, 0, 0);

    [Fact]
    public void Game_time_follows_the_server_if_the_device_clock_is_wrong()
    {
        using var host = new TestHost { UtcNow = Noon.AddHours(3) };
        DateTimeHelper.RegisterServerTime(Noon.AddHours(9).GetUnixtime());

        Assert.Equal(Noon.AddHours(9), DateTimeHelper.JstNow(), TimeSpan.FromSeconds(1));
        Assert.Equal(Noon.AddHours(12), DateTimeHelper.JstRealDate(), TimeSpan.FromSeconds(1));
        Assert.Equal(-60, DateTimeHelper.GetDiffTime(Noon.AddHours(9).GetUnixtime() + 60).TotalSeconds, 1.0);
    }

    [Fact]
    public void Unix_time_is_converted_to_Japan_time()
    {
        Assert.Equal(new DateTime(1970, 1, 1, 9, 0, 0), DateTimeHelper.FromUnixtime(0));
        Assert.Equal(0, new DateTime(1970, 1, 1, 8, 59, 59, 500).GetUnixtime());
        Assert.Equal(Noon, DateTimeHelper.FromUnixtime(Noon.GetUnixtime()));
        Assert.True(DateTimeHelper.FromUnixtime(long.MaxValue) > Noon.AddYears(1000));
    }

    [Fact]
    public void Time_page_returns_the_server_time()
    {
        using var server = new TestServer();
        using var host = new TestHost { AllowErrors = true };
        Settings.Host = server.Address + "/";
        DateTimeNist.addTime = TimeSpan.FromHours(1);
        Assert.Equal(server.Clock.GetUtcNow().LocalDateTime.AddHours(1), DateTimeNist.Request, TimeSpan.FromSeconds(2));
        Assert.True(DateTimeNist.IsReceived);

        var clock = new SceneObject("Clock").Add<Label>();
        clock.Self.Add<kx_UiTime>();
        host.RunFrames(30);
        Assert.Equal(DateTimeNist.Now, DateTime.Parse(clock.Text), TimeSpan.FromSeconds(1));

        // There is no time page at this URL.
        Settings.Host += "/pages";
        Assert.Equal(DateTime.MinValue, DateTimeNist.Request);
        Assert.False(DateTimeNist.IsReceived);
        Assert.Contains("MethodNotAllowed:Method Not Allowed", host.LogLines);

        Settings.Host = "";
        Assert.Equal(DateTime.MinValue, DateTimeNist.Request);
    }

    [Fact]
    public void Range_includes_its_start_but_not_its_end()
    {
        var later = Noon.AddSeconds(1);
        Assert.True(Noon.IsInRange(Noon, later));
        Assert.False(later.IsInRange(Noon, later));
        Assert.True(later.IsInRange(Noon, null));
        Assert.False(later.IsInRange(null, Noon));
        Assert.True(Noon.IsInRange(null, null));
    }

    [Fact]
    public void Dates_change_at_midnight()
    {
        Assert.False(Noon.Date.AddSeconds(-1).IsSameDate(Noon));
        Assert.True(Noon.Date.IsSameDate(Noon.GetUnixtime()));
    }

    [Theory]
    [InlineData("1970-01-01 09:00:01", 1)]
    [InlineData("1970/01/01 09:00:01", 0)]
    [InlineData("1970-01-01 24:00:00", 0)]
    [InlineData("", 0)]
    public void Master_data_dates_are_parsed(string text, long unixTime)
    {
        Assert.Equal(unixTime, DateTimeHelper.ConvertStringDateToUnixtime(text));
        Assert.Equal(DateTimeHelper.FromUnixtime(unixTime), DateTimeHelper.ConvertStringDate(text));
    }
}
