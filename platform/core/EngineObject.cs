using System.Runtime.CompilerServices;

namespace Platform;

/// <summary>
/// Base class for objects that can be destroyed while other code still refers to them. <c>==</c> treats destroyed
/// objects as null.
/// </summary>
public abstract class EngineObject
{
    internal bool IsDestroyed { get; set; }

    public static bool operator ==(EngineObject? left, EngineObject? right)
    {
        bool isLeftNull = left is null || left.IsDestroyed;
        bool isRightNull = right is null || right.IsDestroyed;
        if (isLeftNull || isRightNull)
            return isLeftNull && isRightNull;
        return ReferenceEquals(left, right);
    }

    public static bool operator !=(EngineObject? left, EngineObject? right) => !(left == right);

    public override bool Equals(object? other) => ReferenceEquals(this, other);

    public override int GetHashCode() => RuntimeHelpers.GetHashCode(this);
}
