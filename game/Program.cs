namespace Velmira;

public static class Program
{
    public static int Main() => WindowHost.Run("Boot");
}
