namespace Platform;

/// <summary>Writes messages for developers.</summary>
public static class Log
{
    /// <summary>Receives all messages instead of the console. Used by tests.</summary>
    internal static Action<string>? Listener { get; set; }

    /// <summary>Receives errors in addition to <see cref="Listener"/>, so that tests can report them.</summary>
    internal static Action<string>? ErrorListener { get; set; }

    public static void Line(string text)
    {
        if (Listener != null)
            Listener(text);
        else
            Console.WriteLine(text);
    }

    /// <summary>Logs an error in the game's code or content. The game continues.</summary>
    public static void Error(string text)
    {
        Line(text);
        if (ErrorLog.IsActive)
            ErrorLog.Add(text);
        ErrorListener?.Invoke(text);
    }

    /// <param name="source">The object whose code threw the exception, or null if it is unknown.</param>
    internal static void Exception(SceneObject? source, Exception e) => Error($"{source?.Path ?? "-"}: {e}");
}
