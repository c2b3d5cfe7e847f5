using Velmira.Server;

namespace Velmira.Tests;

public class PeriodTests
{
    const string LastYear = "2026-01-01 00:00:00", NextYear = "2028-01-01 00:00:00";
    const string Now = "2027-01-01 00:00:00", OneSecondLater = "2027-01-01 00:00:01";

    [Theory]
    [InlineData(Now, NextYear, true)]
    [InlineData(OneSecondLater, NextYear, false)]
    [InlineData(LastYear, Now, false)]
    // With only one date, there is no time limit, even if that date has passed or hasn't come yet.
    [InlineData("", LastYear, true)]
    [InlineData(NextYear, "", true)]
    public void A_time_limit_needs_both_dates(string openAt, string closeAt, bool isOpen) =>
        Assert.Equal(isOpen, JapanTime.IsInPeriod(JapanTime.ParseUnixTime(Now), openAt, closeAt));
}
