namespace Velmira;

/// <summary>The players who are allowed to make a remote call.</summary>
enum Caller
{
    Host,

    /// <summary>Any player, for their own slot. The slot is the first argument.</summary>
    Player,

    /// <summary>The player in a seat. The seat is the first argument.</summary>
    Seated,
}

/// <summary>Marks a static method that one machine can call on all machines in a room.</summary>
[AttributeUsage(AttributeTargets.Method)]
sealed class RemoteCallAttribute(Caller caller) : Attribute
{
    internal Caller Caller { get; } = caller;
}
