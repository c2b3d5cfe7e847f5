using Microsoft.AspNetCore.Connections;

namespace Velmira.Server;

/// <summary>
/// Limits the number of connections from programs other than the game, so that they can't exhaust memory or lock out
/// the game. If there are too many, the oldest one is closed.
/// </summary>
sealed class ConnectionLimiter(int max)
{
    readonly List<ConnectionContext> untrustedConnections = [];

    public async Task Handle(ConnectionContext connection, ConnectionDelegate next)
    {
        lock (untrustedConnections)
        {
            untrustedConnections.Add(connection);

            if (untrustedConnections.Count > max)
            {
                untrustedConnections[0].Abort();
                untrustedConnections.RemoveAt(0);
            }
        }

        try
        {
            await next(connection);
        }
        finally
        {
            lock (untrustedConnections)
                untrustedConnections.Remove(connection);
        }
    }

    /// <summary>Exempts a connection from the limit. Called when the client has sent the password.</summary>
    public void Trust(string connectionId)
    {
        lock (untrustedConnections)
            untrustedConnections.RemoveAll(connection => connection.ConnectionId == connectionId);
    }
}
