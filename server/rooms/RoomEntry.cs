using System.Net;
using LiteNetLib.Utils;

namespace Velmira.Server;

/// <summary>A room that is open for players.</summary>
/// <param name="Guid">Names its host.</param>
/// <param name="Players">Who is in it, the host too.</param>
/// <param name="Nat">Nobody reaches the host from outside before the list has introduced them.</param>
public sealed record RoomEntry(
    string GameType, string GameName, string Comment, string Guid, int Players, int Limit, IPEndPoint Address, bool Nat)
{
    const int MaxTextLength = 64;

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
