using System.Net;

namespace Velmira.Server;

public sealed record ServerSettings
{
    /// <summary>Folder for the player database.</summary>
    public required string DataFolder { get; init; }

    /// <summary>Folder with the subfolders Tables, Pages, Bundles and Scenario.</summary>
    public required string ContentFolder { get; init; }

    /// <summary>The HTTP port. 0 selects a free one.</summary>
    public int Port { get; init; }

    /// <summary>
    /// Password that every request must contain. If null, any program on this machine can send requests.
    /// </summary>
    public string? Password { get; init; }

    /// <summary>Whether developers can log in with only a user id.</summary>
    public bool Developer { get; init; }

    /// <summary>Address of the multiplayer room list. Null if this server has none.</summary>
    public IPEndPoint? RoomList { get; init; } = Settings.RoomListServer
        ? new IPEndPoint(IPAddress.Parse(Settings.RoomAddress), IPEndPoint.Parse(Settings.RoomList).Port) : null;

    public TimeProvider Clock { get; init; } = TimeProvider.System;

    public Random Random { get; init; } = Random.Shared;

    /// <summary>Called with a message for each internal error, such as a failed request or backup.</summary>
    public Action<string> Log { get; init; } = Console.Error.WriteLine;
}
