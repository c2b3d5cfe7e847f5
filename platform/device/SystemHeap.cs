using System.Runtime.InteropServices;

namespace Platform;

/// <summary>
/// Pictures come and go in blocks of many megabytes. On Linux the C library begins to keep such blocks once one was freed,
/// which costs a stage 100 MB; this makes it give them back.
/// </summary>
static partial class SystemHeap
{
    const int MmapThreshold = -3;

    internal static void ReturnLargeBlocks()
    {
        if (!OperatingSystem.IsLinux())
            return;
        try
        {
            _ = SetMallocOption(MmapThreshold, 1024 * 1024);
        }
        catch (Exception missing) when (missing is DllNotFoundException or EntryPointNotFoundException)
        {
            // Other C libraries have no such habit.
        }
    }

    [LibraryImport("libc.so.6", EntryPoint = "mallopt")]
    private static partial int SetMallocOption(int option, int value);
}
