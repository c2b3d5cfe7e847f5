namespace Velmira.Server;

/// <summary>Requests to the room list. Each message starts with one of these bytes.</summary>
public enum RoomRequest : byte
{
    /// <summary>Adds or updates a room. The message also contains the room and a proof of its guid.</summary>
    Open,

    Close,

    /// <summary>Requests all rooms for a type of game.</summary>
    List,
}
