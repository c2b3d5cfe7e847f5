using System.Diagnostics;

namespace Platform;

/// <summary>What the frames of the real game take, printed as "name value unit".</summary>
sealed class FrameMeter
{
    long began;
    long last;
    long slowest;
    int frames;
    int drawn;
    long allocated;
    TimeSpan worked;

    internal void Begin()
    {
        (slowest, frames, drawn) = (0, 0, Screen.Drawn);
        allocated = GC.GetAllocatedBytesForCurrentThread();
        worked = Environment.CpuUsage.TotalTime;
        began = last = Stopwatch.GetTimestamp();
    }

    internal void CountFrame()
    {
        long now = Stopwatch.GetTimestamp();
        slowest = Math.Max(slowest, now - last);
        last = now;
        frames++;
    }

    internal void Report(string name)
    {
        long bytes = GC.GetAllocatedBytesForCurrentThread() - allocated;
        var work = Environment.CpuUsage.TotalTime - worked;
        double seconds = Stopwatch.GetElapsedTime(began).TotalSeconds;
        Print("processor", work.TotalMilliseconds / frames, "ms/frame");
        Print("drawn", (Screen.Drawn - drawn) / seconds, "frames/s");
        Print("slowest", slowest * 1000.0 / Stopwatch.Frequency, "ms");
        Print("allocated", (double)bytes / frames, "bytes/frame");
        Print("memory", Environment.WorkingSet / 1048576.0, "MB");

        void Print(string what, double value, string unit) =>
            Console.WriteLine(FormattableString.Invariant($"{name}.{what} {value:0.##} {unit}"));
    }
}
