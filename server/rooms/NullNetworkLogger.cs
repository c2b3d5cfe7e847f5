using LiteNetLib;

namespace Velmira.Server;

/// <summary>The network library writes a line for each packet that it cannot read: a stranger could fill the log with them.</summary>
public sealed class NullNetworkLogger : INetLogger
{
    /// <summary>For all who open a port.</summary>
    public static void Install() => NetDebug.Logger ??= new NullNetworkLogger();

    public void WriteNet(NetLogLevel level, string str, params object[] args)
    {
    }
}
