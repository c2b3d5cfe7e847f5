namespace Velmira.Tests;

/// <summary>Noon of a day in Japan, until a test moves it.</summary>
sealed class TestClock : TimeProvider
{
    public DateTimeOffset Now { get; set; } = new(2027, 1, 5, 12, 0, 0, TimeSpan.FromHours(9));

    public override DateTimeOffset GetUtcNow() => Now;
}
