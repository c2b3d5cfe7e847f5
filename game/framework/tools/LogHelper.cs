using Velmira;

namespace kxpackage;

/// <summary>Writes log lines by severity. Keeps the most recent debug lines in memory.</summary>
public static class LogHelper
{
    static readonly List<string> debugLogs = [];

    public static void Debug(string message)
    {
        if (!ConfigHelper.IsDebug())
            return;
        Log.Line(message);
        registeDebugLogQueue(message);
    }

    public static void Debug(string fmt, params object[] items) => Debug(string.Format(fmt, items));

    /// <summary>
    /// Formats and logs a message. {0} stands for the object as JSON, {1} for the first of the other items, and so on.
    /// </summary>
    public static void DebugJson(string fmt, object obj, params object[] items) => Debug(fmt, [RecordJson.WriteText(obj), .. items]);

    public static void Debug(string message, Exception e)
    {
        if (ConfigHelper.IsDebug())
            Info(message, e);
    }

    public static void Info(string message) => Log.Line(message);

    public static void Info(string message, Exception e) => Log.Line($"Error: {message}\n{e}");

    public static void Warning(string message) => Log.Line($"Warning: {message}");

    public static void Warning(string fmt, params object[] items) => Warning(string.Format(fmt, items));

    /// <summary>Returns the most recent debug lines, oldest first.</summary>
    public static string getDebugLogs()
    {
        lock (debugLogs)
            return string.Join("\n", debugLogs);
    }

    static void registeDebugLogQueue(string message)
    {
        lock (debugLogs)
        {
            debugLogs.Add(message);
            while (debugLogs.Count > ConfigHelper.LogCount())
                debugLogs.RemoveAt(0);
        }
    }
}
