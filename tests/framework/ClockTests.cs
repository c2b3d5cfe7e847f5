using kxpackage;

namespace Velmira.Tests.Framework;

public class ClockTests
{
    static readonly DateTime Noon = new(2018, 4, 1, 12, 0, 0);

    [Fact]
    public void Game_time_follows_the_server_if_the_device_clock_is_wrong()
    {
        DateTime serverTime = Noon, deviceTime = Noon.AddHours(3);
        using var host = new TestHost { UtcNow = deviceTime.AddHours(-DateTimeHelper.JstOffsetHour) };

        DateTimeHelper.RegisterServerTime(serverTime.GetUnixtime());

        Assert.Equal(serverTime, DateTimeHelper.JstNow(), TimeSpan.FromSeconds(1));
        Assert.Equal(deviceTime, DateTimeHelper.JstRealDate(), TimeSpan.FromSeconds(1));
        long inOneMinute = serverTime.GetUnixtime() + 60;
        Assert.Equal(-60, DateTimeHelper.GetDiffTime(inOneMinute).TotalSeconds, 1.0);
    }

    [Fact]
    public void Unix_time_is_converted_to_Japan_time()
    {
        Assert.Equal(new DateTime(1970, 1, 1, 9, 0, 0), DateTimeHelper.FromUnixtime(0));
        Assert.Equal(Noon, DateTimeHelper.FromUnixtime(Noon.GetUnixtime()));
    }

    [Fact]
    public void Unix_time_is_truncated_to_whole_seconds() =>
        Assert.Equal(0, DateTimeHelper.epochTime.AddSeconds(-0.5).GetUnixtime());

    [Fact]
    public void Largest_Unix_time_is_in_the_far_future() =>
        Assert.True(DateTimeHelper.FromUnixtime(long.MaxValue) > Noon.AddYears(1000));

    [Fact]
    public void Clock_shows_the_time_from_the_time_page()
    {
        using var server = new TestServer();
        using var host = new TestHost();
        Settings.Host = server.Address + "/";
        DateTimeNist.addTime = TimeSpan.FromHours(1);

        Assert.Equal(server.Clock.GetUtcNow().LocalDateTime.AddHours(1), DateTimeNist.Request, TimeSpan.FromSeconds(2));
        Assert.True(DateTimeNist.IsReceived);

        var clock = new SceneObject("Clock").Add<Label>();
        clock.Self.Add<kx_UiTime>();
        host.RunFrames(30);
        Assert.Equal(DateTimeNist.Now, DateTime.Parse(clock.Text), TimeSpan.FromSeconds(1));
    }

    [Fact]
    public void Failed_time_request_discards_the_previous_time()
    {
        using var server = new TestServer();
        using var host = new TestHost();
        Settings.Host = server.Address;
        Assert.NotEqual(DateTime.MinValue, DateTimeNist.Request);

        string addressWithoutTimePage = server.Address + "/pages";
        Settings.Host = addressWithoutTimePage;
        Assert.Equal(DateTime.MinValue, DateTimeNist.Request);
        Assert.False(DateTimeNist.IsReceived);
        Assert.Contains("NotFound:Not Found", host.LogLines);

        Settings.Host = "";
        Assert.Equal(DateTime.MinValue, DateTimeNist.Request);
    }

    [Fact]
    public void Range_includes_its_start_but_not_its_end()
    {
        var later = Noon.AddSeconds(1);
        Assert.True(Noon.IsInRange(Noon, later));
        Assert.False(later.IsInRange(Noon, later));
    }

    [Fact]
    public void Range_can_have_no_start_or_no_end()
    {
        var later = Noon.AddSeconds(1);
        Assert.True(later.IsInRange(startAt: Noon, endAt: null));
        Assert.False(later.IsInRange(startAt: null, endAt: Noon));
        Assert.True(Noon.IsInRange(startAt: null, endAt: null));
    }

    [Fact]
    public void Dates_change_at_midnight()
    {
        var midnight = Noon.Date;
        Assert.False(midnight.AddSeconds(-1).IsSameDate(Noon));
        Assert.True(midnight.IsSameDate(Noon.GetUnixtime()));
    }

    [Theory]
    [InlineData("1970-01-01 09:00:01", 1)]
    [InlineData("1970/01/01 09:00:01", 0)]
    [InlineData("1970-01-01 24:00:00", 0)]
    [InlineData("", 0)]
    public void Dates_in_the_master_data_are_parsed_and_invalid_ones_are_0(string text, long unixTime)
    {
        Assert.Equal(unixTime, DateTimeHelper.ConvertStringDateToUnixtime(text));
        Assert.Equal(DateTimeHelper.FromUnixtime(unixTime), DateTimeHelper.ConvertStringDate(text));
    }
}
