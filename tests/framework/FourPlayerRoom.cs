namespace Velmira.Tests.Framework;

/// <summary>Four games in the hall of one room. The first one is the host.</summary>
sealed class FourPlayerRoom : IDisposable
{
    readonly RoomPlayer[] players;

    public FourPlayerRoom(int listPort, bool hasBadNetwork)
    {
        players = [.. Enumerable.Range(0, 4).Select(_ => new RoomPlayer(listPort, hasBadNetwork))];
        players[0].OpenRoom();
        players[0].WaitFor("NetworkEntrance Server, slot 0, 0 players, seated: none");
        foreach (var guest in players[1..])
        {
            guest.JoinRoom();
            guest.WaitFor("NetworkEntrance Client, slot 0, 0 players, seated: none");
        }

        // The guests get their slots in the hall.
        players[0].Tap("Go to Stage");
        players[0].WaitFor("NetworkHall Server, slot 0, 4 players, seated: none");
        for (int slot = 1; slot < players.Length; slot++)
            players[slot].WaitFor($"NetworkHall Client, slot {slot}, 4 players, seated: none");
    }

    public (RoomPlayer First, RoomPlayer Second, RoomPlayer Third, RoomPlayer Fourth) Players => (players[0], players[1], players[2], players[3]);

    public void Dispose()
    {
        foreach (var player in players)
            player.Dispose();
    }
}
