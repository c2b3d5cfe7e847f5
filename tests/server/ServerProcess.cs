using System.Diagnostics;

namespace Velmira.Tests;

/// <summary>The server program in a separate process, without standard input.</summary>
sealed class ServerProcess : IDisposable
{
    readonly Process process;

    public ServerProcess(string dataFolder, string contentFolder)
    {
        process = Process.Start(new ProcessStartInfo("dotnet",
            [typeof(ServerProcess).Assembly.Location, "server", $"{Environment.ProcessId}", dataFolder, contentFolder])
        {
            RedirectStandardInput = true, RedirectStandardOutput = true,
        })!;
        process.StandardInput.Close();
        Address = process.StandardOutput.ReadLine()!;
    }

    public string Address { get; }

    public void Kill() => process.Kill();

    /// <summary>Sends SIGTERM, as a service manager would.</summary>
    public void Terminate()
    {
        using var kill = Process.Start("kill", $"{process.Id}");
        kill.WaitForExit();
    }

    public int WaitForExit()
    {
        process.WaitForExit();
        return process.ExitCode;
    }

    public void Dispose()
    {
        process.Kill();
        process.WaitForExit();
        process.Dispose();
    }

    /// <summary>Runs the server. Exits with the test process, so canceled tests leave no servers running.</summary>
    public static int Run(string[] args)
    {
        using var testProcess = Process.GetProcessById(int.Parse(args[1]));
        testProcess.Exited += static (_, _) => Process.GetCurrentProcess().Kill();
        testProcess.EnableRaisingEvents = true;
        return Server.Program.Main(args[2..]);
    }
}
