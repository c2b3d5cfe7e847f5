using LiteNetLib;

namespace Velmira.Server;

/// <summary>The network library writes a line for each packet that it cannot read: a stranger could fill the log with them.</summary>
public sealed class SilentNetwork : INetLogger
{
    /// <summary>For all who open a port.</summary>
    public static void Begin() => NetDebug.Logger ??= new SilentNetwork();

    public void WriteNet(NetLogLevel level, string str, params object[] args)
    {
    }
}
