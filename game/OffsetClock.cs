namespace Velmira;

/// <summary>A clock that runs a number of days ahead.</summary>
sealed class OffsetClock(int days) : TimeProvider
{
    public override DateTimeOffset GetUtcNow() => base.GetUtcNow().AddDays(days);
}
