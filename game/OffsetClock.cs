namespace Velmira;

/// <summary>The time of another day.</summary>
sealed class OffsetClock(int days) : TimeProvider
{
    public override DateTimeOffset GetUtcNow() => base.GetUtcNow().AddDays(days);
}
