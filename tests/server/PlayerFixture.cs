using Velmira.Server;

namespace Velmira.Tests;

/// <summary>A new value for a cell in the master data.</summary>
/// <param name="Row">The id of the row, or the text in its first column.</param>
sealed record CellChange(string Table, string Row, string Column, string Value);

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
            Apply(change);

        var settings = new ServerSettings { DataFolder = folder, ContentFolder = BuiltContent.Folder, Clock = new TestClock() };
        store = new PlayerStore(Path.Combine(folder, "players.db"));
        int today = JapanTime.GetDay(settings.Clock.GetUtcNow().ToUnixTimeSeconds());
        var world = new Server.World(new Calendar(folder, today), new ContentFiles(BuiltContent.Folder), store, settings);
        Player = world.Add(uuid: "", name: "あかり");
    }

    public Player Player { get; }

    public void Dispose()
    {
        store.Dispose();
        Directory.Delete(folder, recursive: true);
    }

    void Apply(CellChange change)
    {
        string file = Path.Combine(folder, change.Table + ".tsv");
        string[][] rows = [.. File.ReadLines(file).Select(line => line.Split('\t'))];
        int column = Array.IndexOf(rows[0], change.Column);
        rows.Single(row => row[0] == change.Row)[column] = change.Value;
        File.WriteAllLines(file, rows.Select(row => string.Join('\t', row)));
    }
}
