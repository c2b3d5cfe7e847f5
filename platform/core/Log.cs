namespace Platform;

/// <summary>
/// Writes messages for developers. Errors are also reported separately, so that tests can fail on them.
/// </summary>
public static class Log
{
    internal static Action<string>? Listener { get; set; }

    internal static Action<string>? ErrorListener { get; set; }

    public static void Line(string text)
    {
        if (Listener != null)
            Listener(text);
        else
            Console.WriteLine(text);
    }

    /// <summary>Logs an error in the game's code or content that doesn't stop the game.</summary>
    public static void Error(string text)
    {
        Line(text);
        ErrorListener?.Invoke(text);
    }

    internal static void Exception(SceneObject? source, Exception e) => Error($"{source?.Path ?? "-"}: {e}");
}
