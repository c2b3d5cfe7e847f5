namespace kxpackage;

/// <summary>Logging settings.</summary>
public static class ConfigHelper
{
    static readonly bool isDebug = true, outputConsole = true;
    static readonly int logCount = 6;

    public static bool IsDebug() => isDebug;

    public static bool OutputConsole() => outputConsole;

    /// <summary>Number of debug lines kept in memory.</summary>
    public static int LogCount() => logCount;
}
