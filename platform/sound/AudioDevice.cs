namespace Platform;

internal static class AudioDevice
{
    internal static void BeginFrame()
    {
    }
}
