using System.Net;
using System.Net.Sockets;

namespace Velmira.Tests.Framework;

/// <summary>A UDP proxy that drops 10% of the packets and delays the others by 100 ms.</summary>
sealed class UnreliableNetwork
{
    const int LossPercent = 10, DelayMilliseconds = 100;

    readonly UdpClient senderSocket = OpenSocket(), targetSocket = OpenSocket();
    readonly IPEndPoint target;

    /// <summary>Address of the game that uses the proxy. Null until its first packet arrives.</summary>
    IPEndPoint? sender;

    UnreliableNetwork(IPEndPoint target)
    {
        this.target = target;
        Task.Run(() => Forward(senderSocket, targetSocket));
        Task.Run(() => Forward(targetSocket, senderSocket));
    }

    /// <summary>Starts a proxy for an address. Returns the address of the proxy.</summary>
    public static IPEndPoint StartProxy(IPEndPoint target)
    {
        var proxy = new UnreliableNetwork(target);
        return (IPEndPoint)proxy.senderSocket.Client.LocalEndPoint!;
    }

    static UdpClient OpenSocket() => new(new IPEndPoint(IPAddress.Loopback, 0));

    async Task Forward(UdpClient source, UdpClient destination)
    {
        while (true)
        {
            try
            {
                var packet = await source.ReceiveAsync();
                if (source == senderSocket)
                    sender = packet.RemoteEndPoint;
                if (Random.Shared.Next(100) >= LossPercent)
                    _ = SendDelayed(destination, packet.Buffer);
            }
            catch (SocketException)
            {
                // The port to which an earlier packet was sent is closed. Keep forwarding, because the port may reopen.
            }
        }
    }

    async Task SendDelayed(UdpClient socket, byte[] packet)
    {
        await Task.Delay(DelayMilliseconds);
        await socket.SendAsync(packet, socket == targetSocket ? target : sender);
    }
}
