namespace kxpackage;

/// <summary>The switches of the log.</summary>
public static class ConfigHelper
{
    static readonly bool isDebug = true, outputConsole = true;
    static readonly int logCount = 6;

    public static bool IsDebug() => isDebug;

    public static bool OutputConsole() => outputConsole;

    /// <summary>Debug lines that are kept in memory.</summary>
    public static int LogCount() => logCount;
}
