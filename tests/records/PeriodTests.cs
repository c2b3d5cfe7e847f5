using Velmira.Server;

namespace Velmira.Tests;

public class PeriodTests
{
    [Theory]
    [InlineData("2027-01-01 00:00:00", "2027-01-02 00:00:00", true)]
    [InlineData("2027-01-01 00:00:01", "2027-01-02 00:00:00", false)]
    [InlineData("2026-01-01 00:00:00", "2027-01-01 00:00:00", false)]
    [InlineData("", "2026-01-01 00:00:00", true)]
    [InlineData("2028-01-01 00:00:00", "", true)]
    public void A_period_needs_both_dates(string openAt, string closeAt, bool isOpen) =>
        Assert.Equal(isOpen, JapanTime.IsInPeriod(JapanTime.ParseUnixTime("2027-01-01 00:00:00"), openAt, closeAt));
}
