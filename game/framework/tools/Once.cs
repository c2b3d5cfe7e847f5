namespace Velmira;

/// <summary>Runs callbacks that must be called only once.</summary>
public static class Once
{
    /// <summary>Clears the field before the call, so that the callback can set it again.</summary>
    public static void Run(ref Action? callback)
    {
        var action = callback;
        callback = null;
        action?.Invoke();
    }
}
