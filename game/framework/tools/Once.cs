namespace Velmira;

/// <summary>Runs actions that count for one time.</summary>
public static class Once
{
    /// <summary>The slot is empty before the action runs, so that the action may fill it again.</summary>
    public static void Run(ref Action? callback)
    {
        var action = callback;
        callback = null;
        action?.Invoke();
    }
}
