using System.Runtime.CompilerServices;

namespace Platform;

/// <summary>
/// The base of everything that can end while others still refer to it: compared with <c>==</c>,
/// an ended object equals null.
/// </summary>
public abstract class EngineObject
{
    internal bool Gone { get; set; }

    public static bool operator ==(EngineObject? left, EngineObject? right)
    {
        bool noLeft = left is null || left.Gone;
        bool noRight = right is null || right.Gone;
        return noLeft || noRight ? noLeft == noRight : ReferenceEquals(left, right);
    }

    public static bool operator !=(EngineObject? left, EngineObject? right) => !(left == right);

    public override bool Equals(object? other) => ReferenceEquals(this, other);

    public override int GetHashCode() => RuntimeHelpers.GetHashCode(this);
}
