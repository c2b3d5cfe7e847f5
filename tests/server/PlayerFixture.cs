using Velmira.Server;

namespace Velmira.Tests;

/// <summary>A new player with a copy of the tables. The constructor can replace text in one of the tables.</summary>
sealed class PlayerFixture : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("velmira-tables-").FullName;
    readonly PlayerStore store;

    public PlayerFixture(string? table = null, string original = "", string modified = "")
    {
        foreach (string source in Directory.GetFiles(Path.Combine(BuiltContent.Folder, "Tables")))
            File.Copy(source, Path.Combine(folder, Path.GetFileName(source)));
        if (table != null)
        {
            string file = Path.Combine(folder, table + ".tsv");
            File.WriteAllText(file, File.ReadAllText(file).Replace(original, modified));
        }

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
}
