using LiteNetLib;

namespace Velmira.Server;

/// <summary>
/// Disables the network library's log. The library logs each invalid packet, so anybody could flood the log.
/// </summary>
public sealed class NullNetworkLogger : INetLogger
{
    /// <summary>Call this before opening a port, because the library can log packets from then on.</summary>
    public static void Install() => NetDebug.Logger ??= new NullNetworkLogger();

    public void WriteNet(NetLogLevel level, string str, params object[] args)
    {
    }
}
