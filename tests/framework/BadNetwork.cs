using System.Net;
using System.Net.Sockets;

namespace Velmira.Tests.Framework;

/// <summary>A connection that loses 10% of all packets and delays the others by 100 ms.</summary>
sealed class BadNetwork
{
    const int LossPercent = 10, Delay = 100;

    readonly UdpClient near = new(new IPEndPoint(IPAddress.Loopback, 0)), far = new(new IPEndPoint(IPAddress.Loopback, 0));
    readonly IPEndPoint target;
    IPEndPoint? sender;

    BadNetwork(IPEndPoint target)
    {
        this.target = target;
        Task.Run(() => Forward(near, far));
        Task.Run(() => Forward(far, near));
    }

    /// <summary>Returns an address that forwards packets to the target.</summary>
    public static IPEndPoint To(IPEndPoint target) => (IPEndPoint)new BadNetwork(target).near.Client.LocalEndPoint!;

    async Task Forward(UdpClient from, UdpClient to)
    {
        while (true)
        {
            try
            {
                var packet = await from.ReceiveAsync();
                if (from == near)
                    sender = packet.RemoteEndPoint;
                if (Random.Shared.Next(100) >= LossPercent)
                    _ = Send(to, packet.Buffer);
            }
            catch (SocketException)
            {
                // The other side is gone. It may come back.
            }
        }
    }

    async Task Send(UdpClient to, byte[] packet)
    {
        await Task.Delay(Delay);
        await to.SendAsync(packet, to == far ? target : sender);
    }
}
