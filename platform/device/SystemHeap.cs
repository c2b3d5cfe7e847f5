using System.Runtime.InteropServices;

namespace Platform;

/// <summary>The memory allocator of the C library on Linux.</summary>
static partial class SystemHeap
{
    /// <summary>
    /// The option <c>M_MMAP_THRESHOLD</c>: the minimum size of blocks that are returned to the system when they are
    /// freed.
    /// </summary>
    const int MmapThreshold = -3;

    const int LargeBlockSize = 1024 * 1024;

    /// <summary>
    /// Makes the library return large blocks, such as textures, to the system as soon as they are freed. By default, it
    /// keeps them for reuse, which adds 100 MB during a stage.
    /// </summary>
    internal static void ReturnLargeBlocksWhenFreed()
    {
        if (!OperatingSystem.IsLinux())
            return;

        try
        {
            _ = SetMallocOption(MmapThreshold, LargeBlockSize);
        }
        catch (Exception e) when (e is DllNotFoundException or EntryPointNotFoundException)
        {
            // The system uses another C library, which doesn't have this option and doesn't need it.
        }
    }

    [LibraryImport("libc.so.6", EntryPoint = "mallopt")]
    private static partial int SetMallocOption(int option, int value);
}
