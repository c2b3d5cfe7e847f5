using System.Diagnostics;

namespace Velmira.Bench;

/// <summary>The game in a process and a window of its own, played by a walk.</summary>
sealed class GameRun : IDisposable
{
    readonly string[] steps;
    readonly Process process;
    int done;

    public GameRun(string save, string[] steps)
    {
        this.steps = steps;
        string walk = Path.Combine(save, "now.walk");
        Directory.CreateDirectory(save);
        File.WriteAllLines(walk, steps);
        process = Process.Start(new ProcessStartInfo("dotnet")
        {
            ArgumentList = { Path.Combine(AppContext.BaseDirectory, "Velmira.dll"), "--walk", walk },
            Environment = { ["VELMIRA_DATA"] = save },
            RedirectStandardOutput = true,
        })!;
    }

    /// <summary>All that the game said, for whoever looks for a fault.</summary>
    public List<string> Said { get; } = [];

    /// <summary>Waits until the first so many steps are done.</summary>
    public void Await(int count)
    {
        while (done < count)
        {
            string line = process.StandardOutput.ReadLine()
                ?? throw new InvalidOperationException($"The game ended by itself at \"{steps[done]}\".");
            Said.Add(line);
            if (line == steps[done])
                done++;
        }
    }

    /// <summary>Ends the game by force, and the server that runs inside it.</summary>
    public void Kill()
    {
        process.Kill();
        while (process.StandardOutput.ReadLine() is { } line)
            Said.Add(line);
        process.WaitForExit();
    }

    public void Dispose()
    {
        process.Kill();
        process.Dispose();
    }
}
