namespace Velmira.Tests;

public class ShutdownTests
{
    [LinuxFact]
    public void Server_without_input_runs_until_terminated_and_saves()
    {
        string folder = Directory.CreateTempSubdirectory("velmira-shutdown-").FullName;
        using (var server = new ServerProcess(folder, BuiltContent.Folder))
        {
            using var client = new TestClient(() => server.Address);
            client.CreateAccount("あかり");

            server.Terminate();

            Assert.Equal(0, server.WaitForExit());
        }

        // SQLite deletes its log when the database is closed properly.
        Assert.Equal(["players.db", "players.db.copy"], Directory.GetFiles(folder).Select(Path.GetFileName).Order());
        Directory.Delete(folder, recursive: true);
    }
}
