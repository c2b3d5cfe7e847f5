namespace Platform;

public static class Input
{
    internal static void Read()
    {
    }
}
