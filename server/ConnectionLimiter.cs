using Microsoft.AspNetCore.Connections;

namespace Velmira.Server;

/// <summary>
/// The connections of programs that may not belong to the game. Beyond a number far above what it needs, the oldest
/// has to go: they neither fill the machine nor take the game's place.
/// </summary>
sealed class ConnectionLimiter(int max)
{
    readonly List<ConnectionContext> untrusted = [];

    public async Task Handle(ConnectionContext connection, ConnectionDelegate next)
    {
        lock (untrusted)
        {
            untrusted.Add(connection);
            if (untrusted.Count > max)
            {
                untrusted[0].Abort();
                untrusted.RemoveAt(0);
            }
        }
        try
        {
            await next(connection);
        }
        finally
        {
            lock (untrusted)
                untrusted.Remove(connection);
        }
    }

    /// <summary>This one knew the password, and stays.</summary>
    public void Trust(string connectionId)
    {
        lock (untrusted)
            untrusted.RemoveAll(connection => connection.ConnectionId == connectionId);
    }
}
