using Velmira.Server;

namespace Velmira.Tests;

/// <summary>A server with the built content and a clock that the test can set.</summary>
sealed class TestServer : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("velmira-server-").FullName;
    readonly bool isDeveloper;
    readonly string? password;
    GameServer server;

    public TestServer(bool isDeveloper = false, string? password = null)
    {
        this.isDeveloper = isDeveloper;
        this.password = password;
        server = Start();
    }

    public TestClock Clock { get; } = new();

    /// <summary>Errors that the server has logged.</summary>
    public List<string> Errors { get; } = [];

    public string Address => server.BaseAddress;

    public string DatabaseFile => Path.Combine(folder, "players.db");

    public (string Uuid, long AccountId)? GetLastPlayer() => server.GetLastPlayer();

    public void Stop() => server.Dispose();

    public void Restart()
    {
        server.Dispose();
        server = Start();
    }

    public void RestartWithoutData()
    {
        server.Dispose();
        Directory.Delete(folder, recursive: true);
        server = Start();
    }

    public void Dispose()
    {
        server.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>Returns a player's state as stored in the database.</summary>
    public PlayerState GetState(TestClient player)
    {
        using var store = new PlayerStore(DatabaseFile);
        return RecordJson.Read<PlayerState>(store.Find(PlayerKey.UserId, player.AccountId)!.State);
    }

    /// <summary>Changes a player's state in the database.</summary>
    public void ChangeState(TestClient player, Action<PlayerState> change)
    {
        using var store = new PlayerStore(DatabaseFile);
        PlayerRow row = store.Find(PlayerKey.UserId, player.AccountId)!;
        var state = RecordJson.Read<PlayerState>(row.State);
        change(state);
        store.Update(row with { State = RecordJson.Write(state) });
    }

    GameServer Start() => GameServer.Start(new ServerSettings
    {
        DataFolder = folder, ContentFolder = BuiltContent.Folder, Clock = Clock, Random = new Random(1), Log = Errors.Add,
        Developer = isDeveloper, Password = password,
    });
}
