namespace Velmira.Server;

/// <summary>Requests to the room list. Each message starts with one of these bytes.</summary>
public enum RoomRequest : byte
{
    /// <summary>Opens a room until the connection ends. Followed by the room and a proof of its guid.</summary>
    Open,

    Close,

    /// <summary>Requests all rooms for a type of game.</summary>
    List,
}
