using System.Net;

namespace Velmira.Server;

public sealed record ServerSettings
{
    /// <summary>Holds what the players own.</summary>
    public required string DataFolder { get; init; }

    /// <summary>Holds the folders Tables, Pages, Bundles and Scenario.</summary>
    public required string ContentFolder { get; init; }

    /// <summary>0 takes a free port.</summary>
    public int Port { get; init; }

    /// <summary>Every request must bring it; null answers everybody on this machine.</summary>
    public string? Password { get; init; }

    /// <summary>Opens the login that asks for a number and no secret.</summary>
    public bool Developer { get; init; }

    /// <summary>Where rooms for several players are listed; null for nowhere.</summary>
    public IPEndPoint? RoomList { get; init; } = Settings.RoomListServer
        ? new IPEndPoint(IPAddress.Parse(Settings.RoomAddress), IPEndPoint.Parse(Settings.RoomList).Port) : null;

    public TimeProvider Clock { get; init; } = TimeProvider.System;

    public Random Chance { get; init; } = Random.Shared;

    /// <summary>Told of every request that failed by a fault of the server, and of a copy of the players that did.</summary>
    public Action<string> Log { get; init; } = Console.Error.WriteLine;
}
