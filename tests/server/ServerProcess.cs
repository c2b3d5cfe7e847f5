using System.Diagnostics;

namespace Velmira.Tests;

/// <summary>
/// The server program in a separate process, so that tests can kill it. Has no standard input, like a service.
/// </summary>
sealed class ServerProcess : IDisposable
{
    readonly Process process;

    public ServerProcess(string dataFolder, string contentFolder)
    {
        // With these arguments, the test program calls Run instead of running tests.
        string testProgram = typeof(ServerProcess).Assembly.Location;
        string[] arguments = [testProgram, "server", $"{Environment.ProcessId}", dataFolder, contentFolder];
        process = Process.Start(new ProcessStartInfo("dotnet", arguments) { RedirectStandardInput = true, RedirectStandardOutput = true })!;
        process.StandardInput.Close();

        // The server prints its address when it's ready.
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

    /// <summary>
    /// Runs the server in the new process. Exits with the test process, so canceled tests leave no servers running.
    /// </summary>
    /// <param name="args">"server", the id of the test process, and the arguments of the server program.</param>
    public static int Run(string[] args)
    {
        using var testProcess = Process.GetProcessById(int.Parse(args[1]));
        testProcess.Exited += static (_, _) => Process.GetCurrentProcess().Kill();
        testProcess.EnableRaisingEvents = true;
        return Server.Program.Main(args[2..]);
    }
}
