namespace Velmira.Tests.Framework;

/// <summary>A room with four games that have opened its hall. The first game is the host.</summary>
sealed class RoomOfFour : IDisposable
{
    readonly RoomPlayer[] players;

    public RoomOfFour(int listPort, bool badNetwork)
    {
        players = [.. Enumerable.Range(0, 4).Select(_ => new RoomPlayer(listPort, badNetwork))];
        players[0].Tap("Stand up");
        players[0].Sees("NetworkEntrance Server slot 0 of 0, seats ");
        foreach (var guest in players[1..])
        {
            guest.Tap("Reflesh");
            guest.Tap("Connect");
            guest.Sees("NetworkEntrance Client slot 0 of 0, seats ");
        }
        players[0].Tap("Go to Stage");
        players[0].Sees("NetworkHall Server slot 0 of 4, seats ");
        for (int slot = 1; slot < players.Length; slot++)
            players[slot].Sees($"NetworkHall Client slot {slot} of 4, seats ");
    }

    public (RoomPlayer First, RoomPlayer Second, RoomPlayer Third, RoomPlayer Fourth) Players => (players[0], players[1], players[2], players[3]);

    public void Dispose()
    {
        foreach (var player in players)
            player.Dispose();
    }
}
