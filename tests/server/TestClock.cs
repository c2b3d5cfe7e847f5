namespace Velmira.Tests;

/// <summary>A clock that only moves when a test sets it. Starts at noon in Japan.</summary>
sealed class TestClock : TimeProvider
{
    public DateTimeOffset Now { get; set; } = new(2027, 1, 5, 12, 0, 0, TimeSpan.FromHours(9));

    public override DateTimeOffset GetUtcNow() => Now;
}
