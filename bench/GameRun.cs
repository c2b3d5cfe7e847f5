using System.Diagnostics;

namespace Velmira.Bench;

/// <summary>
/// Runs the game in a separate process and window, controlled by a script of taps and other steps.
/// </summary>
sealed class GameRun : IDisposable
{
    /// <summary>Exit code of the game after a step of the script has failed.</summary>
    const int FailedExitCode = 1;

    readonly string[] steps;
    readonly Process process;
    volatile int completedSteps;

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
            if (completedSteps < steps.Length && line.Data == steps[completedSteps])
                completedSteps++;
        };
        process.BeginOutputReadLine();
    }

    public int CompletedSteps => completedSteps;

    /// <summary>The current step, or the last one if all are completed.</summary>
    public string CurrentStep => steps[Math.Min(completedSteps, steps.Length - 1)];

    /// <summary>Waits until the condition is true or the game has ended. Checks every millisecond.</summary>
    public void WaitUntil(Func<bool> condition)
    {
        while (!condition() && !process.HasExited)
            Thread.Sleep(1);
    }

    /// <summary>Kills the game together with its server. Throws if a step of the script has failed.</summary>
    public void Kill()
    {
        process.Kill();
        process.WaitForExit();
        if (process.ExitCode == FailedExitCode)
            throw new InvalidOperationException($"The game failed at \"{CurrentStep}\".");
    }

    public void Dispose()
    {
        process.Kill();
        process.Dispose();
    }
}
