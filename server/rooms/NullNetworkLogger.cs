using LiteNetLib;

namespace Velmira.Server;

/// <summary>
/// Disables the log of the network library. It writes a line for each invalid packet, so anybody could flood it.
/// </summary>
public sealed class NullNetworkLogger : INetLogger
{
    /// <summary>Call this before opening a port.</summary>
    public static void Install() => NetDebug.Logger ??= new NullNetworkLogger();

    public void WriteNet(NetLogLevel level, string str, params object[] args)
    {
    }
}
