using System.Diagnostics;

namespace Platform;

/// <summary>Measures the performance of the running game. Prints the results in the form "name value unit".</summary>
sealed class FrameMeter
{
    long startTime;
    long lastFrameTime;
    long slowestFrameTicks;
    int frameCount;
    int drawCountAtStart;
    long allocatedBytesAtStart;
    TimeSpan processorTimeAtStart;

    internal void Begin()
    {
        slowestFrameTicks = 0;
        frameCount = 0;
        drawCountAtStart = Screen.Drawn;
        allocatedBytesAtStart = GC.GetAllocatedBytesForCurrentThread();
        processorTimeAtStart = Environment.CpuUsage.TotalTime;
        startTime = lastFrameTime = Stopwatch.GetTimestamp();
    }

    internal void CountFrame()
    {
        long now = Stopwatch.GetTimestamp();
        slowestFrameTicks = Math.Max(slowestFrameTicks, now - lastFrameTime);
        lastFrameTime = now;
        frameCount++;
    }

    internal void Report(string name)
    {
        long bytes = GC.GetAllocatedBytesForCurrentThread() - allocatedBytesAtStart;
        var processorTime = Environment.CpuUsage.TotalTime - processorTimeAtStart;
        double seconds = Stopwatch.GetElapsedTime(startTime).TotalSeconds;

        Print("time", seconds, "s");
        Print("processor", processorTime.TotalMilliseconds / frameCount, "ms/frame");
        Print("drawn", (Screen.Drawn - drawCountAtStart) / seconds, "frames/s");
        Print("slowest", slowestFrameTicks * 1000.0 / Stopwatch.Frequency, "ms");
        Print("allocated", (double)bytes / frameCount, "bytes/frame");
        Print("memory", Environment.WorkingSet / 1048576.0, "MB");

        void Print(string what, double value, string unit) =>
            Console.WriteLine(FormattableString.Invariant($"{name}.{what} {value:0.##} {unit}"));
    }
}
