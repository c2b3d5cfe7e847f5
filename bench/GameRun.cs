using System.Diagnostics;

namespace Velmira.Bench;

/// <summary>The game in a process and a window of its own, played by a walk.</summary>
sealed class GameRun : IDisposable
{
    /// <summary>The exit code of a walk that could not go on.</summary>
    const int FailedExitCode = 1;

    readonly string[] steps;
    readonly Process process;
    volatile int done;

    public GameRun(string save, string[] steps)
    {
        this.steps = steps;
        string walk = Path.Combine(save, "now.walk");
        File.WriteAllLines(walk, steps);
        process = Process.Start(new ProcessStartInfo("dotnet")
        {
            ArgumentList = { Path.Combine(AppContext.BaseDirectory, "Velmira.dll"), "--walk", walk },
            Environment = { ["VELMIRA_DATA"] = save },
            RedirectStandardOutput = true,
        })!;
        process.OutputDataReceived += (_, line) =>
        {
            if (done < steps.Length && line.Data == steps[done])
                done++;
        };
        process.BeginOutputReadLine();
    }

    /// <summary>Steps of the walk that are done.</summary>
    public int Done => done;

    /// <summary>What the walk is about to do, or did last.</summary>
    public string Step => steps[Math.Min(done, steps.Length - 1)];

    /// <summary>Returns to the millisecond, or when the walk is over.</summary>
    public void WaitUntil(Func<bool> condition)
    {
        while (!condition() && !process.HasExited)
            Thread.Sleep(1);
    }

    /// <summary>Ends the game by force, and the server that runs inside it.</summary>
    public void Kill()
    {
        process.Kill();
        process.WaitForExit();
        if (process.ExitCode == FailedExitCode)
            throw new InvalidOperationException($"The game did not get past \"{Step}\".");
    }

    public void Dispose()
    {
        process.Kill();
        process.Dispose();
    }
}
