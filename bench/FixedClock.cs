namespace Velmira.Bench;

/// <summary>A clock that always shows the same time.</summary>
sealed class FixedClock(DateTimeOffset now) : TimeProvider
{
    public override DateTimeOffset GetUtcNow() => now;
}
