using Velmira.Server;

namespace Velmira.Tests;

/// <summary>
/// A new player on the server's first day, January 5, 2027. Tests call the server's methods directly, so they can
/// change the master data.
/// </summary>
sealed class PlayerFixture : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("velmira-tables-").FullName;
    readonly PlayerStore store;

    /// <param name="changes">
    /// Changes to make before the server reads the tables. Needed for settings and dates. Tests can change everything
    /// else in <c>Player.Master</c>.
    /// </param>
    public PlayerFixture(params CellChange[] changes)
    {
        foreach (string source in Directory.GetFiles(Path.Combine(BuiltContent.Folder, "Tables")))
            File.Copy(source, Path.Combine(folder, Path.GetFileName(source)));
        foreach (CellChange change in changes)
            change.ApplyIn(folder);

        var settings = new ServerSettings { DataFolder = folder, ContentFolder = BuiltContent.Folder, Clock = new TestClock() };
        store = new PlayerStore(Path.Combine(folder, "players.db"));
        int today = JapanTime.GetDayNumber(settings.Clock.GetUtcNow().ToUnixTimeSeconds());
        var world = new Server.World(new Calendar(folder, today), new ContentFiles(BuiltContent.Folder), store, settings);
        Player = world.Add(uuid: "", name: "あかり");
    }

    public Player Player { get; }

    public void Dispose()
    {
        store.Dispose();
        Directory.Delete(folder, recursive: true);
    }
}
