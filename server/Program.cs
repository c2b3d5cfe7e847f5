namespace Velmira.Server;

/// <summary>
/// Runs the server without the game: <c>Server DATA CONTENT [PORT]</c>. It stops when its standard input is closed. The
/// build runs <c>Server check ARTIFACTS SOURCES</c> to find errors in the tables.
/// </summary>
public static class Program
{
    public static int Main(string[] args)
    {
        if (args is ["check", string artifacts, string sources])
            return Check(artifacts, sources);
        if (args.Length is < 2 or > 3)
        {
            Console.Error.WriteLine("Usage:\n  Server DATA CONTENT [PORT]\n  Server check ARTIFACTS SOURCES");
            return 2;
        }
        using GameServer server = GameServer.Start(new ServerSettings
        {
            DataFolder = args[0], ContentFolder = args[1], Port = args.Length == 3 ? int.Parse(args[2]) : 0,
        });
        Console.WriteLine(server.BaseAddress);
        while (Console.Read() >= 0)
        {
        }
        return 0;
    }

    static int Check(string artifacts, string sources)
    {
        IReadOnlyList<string> errors = TableCheck.Faults(Path.Combine(artifacts, "content"), Path.Combine(artifacts, "places.tsv"));
        foreach (string error in errors)
            Console.Error.WriteLine(Path.GetFullPath(error, Path.GetFullPath(sources)));
        return errors.Count == 0 ? 0 : 1;
    }
}
