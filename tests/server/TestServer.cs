using System.Runtime.CompilerServices;
using Velmira.Server;

namespace Velmira.Tests;

/// <summary>The game's server on the project's own tables, with a clock that the test moves.</summary>
sealed class TestServer : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("velmira-server-").FullName;
    GameServer server;

    public TestServer()
    {
        Directory.CreateSymbolicLink(Path.Combine(folder, "Tables"), SourceFolder("content/tables"));
        Directory.CreateSymbolicLink(Path.Combine(folder, "Pages"), SourceFolder("content/pages"));
        server = Start();
    }

    public TestClock Clock { get; } = new();

    /// <summary>What the server reported as its own faults.</summary>
    public List<string> Faults { get; } = [];

    public string Address => server.BaseAddress;

    public string DataFolder => Path.Combine(folder, "data");

    public void Restart()
    {
        server.Dispose();
        server = Start();
    }

    public void Dispose()
    {
        server.Dispose();
        Directory.Delete(folder, true);
    }

    GameServer Start() => GameServer.Start(new ServerSettings
    {
        DataFolder = DataFolder, ContentFolder = folder, Clock = Clock, Chance = new Random(1), Log = Faults.Add,
    });

    public static string SourceFolder(string path, [CallerFilePath] string here = "") =>
        Path.GetFullPath(Path.Combine(Path.GetDirectoryName(here)!, "../..", path));
}
