namespace Velmira.Server;

/// <summary>What a game asks of the list of rooms; the first byte of a message.</summary>
public enum RoomRequest : byte
{
    /// <summary>Followed by the own room, which is listed as long as the connection lasts, and the proof of its name.</summary>
    Open,

    Close,

    /// <summary>Answered with all rooms of a game type.</summary>
    List,
}
