using System.Diagnostics;

namespace Platform;

/// <summary>Measures the performance of the running game. Prints the results in the form "name value unit".</summary>
sealed class FrameMeter
{
    long startTime;
    long lastFrameTime;
    long slowestFrame;
    int frameCount;
    int drawnAtStart;
    long allocatedAtStart;
    TimeSpan processorTimeAtStart;

    internal void Begin()
    {
        slowestFrame = 0;
        frameCount = 0;
        drawnAtStart = Screen.Drawn;
        allocatedAtStart = GC.GetAllocatedBytesForCurrentThread();
        processorTimeAtStart = Environment.CpuUsage.TotalTime;
        startTime = lastFrameTime = Stopwatch.GetTimestamp();
    }

    internal void CountFrame()
    {
        long now = Stopwatch.GetTimestamp();
        slowestFrame = Math.Max(slowestFrame, now - lastFrameTime);
        lastFrameTime = now;
        frameCount++;
    }

    internal void Report(string name)
    {
        long bytes = GC.GetAllocatedBytesForCurrentThread() - allocatedAtStart;
        var processorTime = Environment.CpuUsage.TotalTime - processorTimeAtStart;
        double seconds = Stopwatch.GetElapsedTime(startTime).TotalSeconds;
        Print("processor", processorTime.TotalMilliseconds / frameCount, "ms/frame");
        Print("drawn", (Screen.Drawn - drawnAtStart) / seconds, "frames/s");
        Print("slowest", slowestFrame * 1000.0 / Stopwatch.Frequency, "ms");
        Print("allocated", (double)bytes / frameCount, "bytes/frame");
        Print("memory", Environment.WorkingSet / 1048576.0, "MB");

        void Print(string what, double value, string unit) =>
            Console.WriteLine(FormattableString.Invariant($"{name}.{what} {value:0.##} {unit}"));
    }
}
