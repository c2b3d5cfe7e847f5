using System.Diagnostics;

namespace Velmira.Bench;

/// <summary>Runs several simulations at the same time. Only one game can run in a process, so each gets its own.</summary>
static class Simulations
{
    /// <summary>Starts this program once for each list of arguments. Returns what they print, in the same order.</summary>
    internal static IEnumerable<string> Run(IEnumerable<string[]> simulations)
    {
        Process[] processes = [.. simulations.Select(Start)];
        foreach (Process process in processes)
        {
            yield return process.StandardOutput.ReadToEnd();
            process.WaitForExit();
            if (process.ExitCode != 0)
                throw new InvalidOperationException("A simulation failed. See the error above.");
        }
    }

    static Process Start(string[] arguments) =>
        Process.Start(new ProcessStartInfo("dotnet", [typeof(Simulations).Assembly.Location, .. arguments]) { RedirectStandardOutput = true })!;
}
