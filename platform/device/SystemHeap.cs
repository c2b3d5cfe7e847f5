using System.Runtime.InteropServices;

namespace Platform;

/// <summary>
/// Textures need blocks of many megabytes. Once such a block has been freed, the C library on Linux keeps later ones
/// for reuse, which adds 100 MB during a stage. This makes it return them to the system.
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
            // Other C libraries don't need this.
        }
    }

    [LibraryImport("libc.so.6", EntryPoint = "mallopt")]
    private static partial int SetMallocOption(int option, int value);
}
