namespace Platform;

/// <summary>Lines for the developer. Faults are told apart so that tests can fail on them.</summary>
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

    /// <summary>A mistake in the game's code or content; the game goes on.</summary>
    public static void Error(string text)
    {
        Line(text);
        ErrorListener?.Invoke(text);
    }

    internal static void Exception(SceneObject? source, Exception e) => Error($"{source?.Path ?? "-"}: {e}");
}
