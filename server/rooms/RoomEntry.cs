using System.Net;
using LiteNetLib.Utils;

namespace Velmira.Server;

/// <summary>An open multiplayer room.</summary>
/// <param name="Guid">The guid of the host.</param>
/// <param name="Players">Number of players in the room, including the host.</param>
/// <param name="Nat">Whether the host is behind a router, so that players need the room list to connect.</param>
public sealed record RoomEntry(
    string GameType, string GameName, string Comment, string Guid, int Players, int Limit, IPEndPoint Address, bool Nat)
{
    public const int MaxTextLength = 64;

    public static RoomEntry Read(NetDataReader data) => new(
        data.GetString(MaxTextLength), data.GetString(MaxTextLength), data.GetString(MaxTextLength), data.GetString(MaxTextLength),
        data.GetByte(), data.GetByte(), data.GetIPEndPoint(), data.GetBool());

    public void Write(NetDataWriter data)
    {
        data.Put(GameType);
        data.Put(GameName);
        data.Put(Comment);
        data.Put(Guid);
        data.Put((byte)Players);
        data.Put((byte)Limit);
        data.Put(Address);
        data.Put(Nat);
    }
}
