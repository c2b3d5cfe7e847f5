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

        long oneMinuteAgo = serverTime.AddMinutes(-1).GetUnixtime();
        var timeSince = DateTimeHelper.GetDiffTime(oneMinuteAgo);
        Assert.Equal(60, timeSince.TotalSeconds, 1.0);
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
    public void Time_request_returns_the_server_time()
    {
        using var server = new TestServer();
        using var host = new TestHost();
        Settings.Host = server.Address + "/";

        var time = RequestTime();

        Assert.Equal(server.Clock.GetUtcNow().LocalDateTime, time, TimeSpan.FromSeconds(2));
        Assert.True(DateTimeNist.IsReceived);
    }

    [Fact]
    public void Failed_time_request_discards_the_previous_time()
    {
        using var server = new TestServer();
        using var host = new TestHost();
        Settings.Host = server.Address;
        RequestTime();
        Assert.True(DateTimeNist.IsReceived);

        string addressWithoutTimePage = server.Address + "/pages";
        Settings.Host = addressWithoutTimePage;
        var time = RequestTime();

        Assert.Equal(DateTime.MinValue, time);
        Assert.False(DateTimeNist.IsReceived);
        Assert.Contains("NotFound:Not Found", host.LogLines);
    }

    [Fact]
    public void Time_request_without_a_server_address_fails()
    {
        using var host = new TestHost();
        Settings.Host = "";

        var time = RequestTime();

        Assert.Equal(DateTime.MinValue, time);
    }

    [Fact]
    public void Clock_label_shows_the_received_time()
    {
        using var server = new TestServer();
        using var host = new TestHost();
        Settings.Host = server.Address;
        // Make sure that the received time differs from the device's time.
        DateTimeNist.addTime = TimeSpan.FromMinutes(10);
        var receivedTime = RequestTime();

        var label = new SceneObject("Clock").Add<Label>();
        var clock = label.Self.Add<kx_UiTime>();
        host.RunFrames((int)clock.UpdateFrame);

        Assert.Equal(receivedTime, DateTime.Parse(label.Text), TimeSpan.FromSeconds(2));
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

    /// <summary>The dates are in Japan time, nine hours ahead of UTC.</summary>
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

    /// <summary>Requests the time from the server. Reading the property sends the request.</summary>
    static DateTime RequestTime() => DateTimeNist.Request;
}
