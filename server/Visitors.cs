using Microsoft.AspNetCore.Connections;

namespace Velmira.Server;

/// <summary>
/// The connections of programs that may not belong to the game. Beyond a number far above what it needs, the oldest
/// has to go: they neither fill the machine nor take the game's place.
/// </summary>
sealed class Visitors(int most)
{
    readonly List<ConnectionContext> strangers = [];

    public async Task Receive(ConnectionContext visitor, ConnectionDelegate serve)
    {
        lock (strangers)
        {
            strangers.Add(visitor);
            if (strangers.Count > most)
            {
                strangers[0].Abort();
                strangers.RemoveAt(0);
            }
        }
        try
        {
            await serve(visitor);
        }
        finally
        {
            lock (strangers)
                strangers.Remove(visitor);
        }
    }

    /// <summary>This one knew the password, and stays.</summary>
    public void Trust(string connection)
    {
        lock (strangers)
            strangers.RemoveAll(visitor => visitor.ConnectionId == connection);
    }
}
