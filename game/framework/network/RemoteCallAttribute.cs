namespace Velmira;

/// <summary>The players who are allowed to make a remote call.</summary>
enum Caller
{
    Host,

    /// <summary>The player whose slot is passed as the remote method's first argument.</summary>
    Player,

    /// <summary>The player in the seat that is passed as the remote method's first argument.</summary>
    Seated,
}

/// <summary>Marks a static method that one machine can call on all machines in a room.</summary>
[AttributeUsage(AttributeTargets.Method)]
sealed class RemoteCallAttribute(Caller caller) : Attribute
{
    internal Caller Caller { get; } = caller;
}
