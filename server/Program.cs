using System.Runtime.InteropServices;

namespace Velmira.Server;

/// <summary>
/// Runs the server without the game until it receives SIGTERM or Ctrl+C: <c>Server DATA CONTENT [PORT]</c>. The build
/// runs <c>Server check ARTIFACTS SOURCES</c> to find errors in the tables.
/// </summary>
public static class Program
{
    public static int Main(string[] args)
    {
        if (args is ["check", string artifacts, string sources])
            return Check(artifacts, sources);

        ushort port = 0;
        bool isPortValid = args.Length < 3 || ushort.TryParse(args[2], out port);
        if (args.Length is < 2 or > 3 || !isPortValid)
        {
            Console.Error.WriteLine("Usage:\n  Server DATA CONTENT [PORT]\n  Server check ARTIFACTS SOURCES");
            return 2;
        }

        RunUntilSignal(new ServerSettings { DataFolder = args[0], ContentFolder = args[1], Port = port });
        return 0;
    }

    static void RunUntilSignal(ServerSettings settings)
    {
        using var stopRequested = new ManualResetEventSlim();
        // Register the handlers first, so that a signal during startup also stops the server properly.
        using var interrupt = PosixSignalRegistration.Create(PosixSignal.SIGINT, RequestStop);
        using var terminate = PosixSignalRegistration.Create(PosixSignal.SIGTERM, RequestStop);

        using GameServer server = GameServer.Start(settings);
        Console.WriteLine(server.BaseAddress);
        stopRequested.Wait();

        void RequestStop(PosixSignalContext signal)
        {
            // Without this, the signal would end the process before the server has saved.
            signal.Cancel = true;
            stopRequested.Set();
        }
    }

    static int Check(string artifacts, string sources)
    {
        IReadOnlyList<string> errors = TableCheck.FindErrors(Path.Combine(artifacts, "content"), Path.Combine(artifacts, "places.tsv"));
        foreach (string error in errors)
            Console.Error.WriteLine(Path.GetFullPath(error, Path.GetFullPath(sources)));
        return errors.Count == 0 ? 0 : 1;
    }
}
