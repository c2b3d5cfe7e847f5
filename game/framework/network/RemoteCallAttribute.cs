namespace Velmira;

/// <summary>Who in a room may make a call.</summary>
enum Caller
{
    Host,

    /// <summary>Everybody for the own place, which is the first argument.</summary>
    Player,

    /// <summary>Who sits on the seat that is the first argument.</summary>
    Seated,
}

/// <summary>Marks a static method that runs on all machines of a room when one of them calls it.</summary>
[AttributeUsage(AttributeTargets.Method)]
sealed class RemoteCallAttribute(Caller caller) : Attribute
{
    internal Caller Caller { get; } = caller;
}
