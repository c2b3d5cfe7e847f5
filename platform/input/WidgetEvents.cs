namespace Platform;

internal static class WidgetEvents
{
    internal static void Run()
    {
    }
}
