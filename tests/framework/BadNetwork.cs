using System.Net;
using System.Net.Sockets;

namespace Velmira.Tests.Framework;

/// <summary>A UDP proxy that drops 10% of the packets and delays the others by 100 ms.</summary>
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

    /// <summary>Starts a proxy for an address. Returns the address of the proxy.</summary>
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
                // The receiver of an earlier packet has closed its port. Keep forwarding for the others.
            }
        }
    }

    async Task Send(UdpClient to, byte[] packet)
    {
        await Task.Delay(Delay);
        await to.SendAsync(packet, to == far ? target : sender);
    }
}
