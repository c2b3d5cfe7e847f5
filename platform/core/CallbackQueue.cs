using System.Collections.Concurrent;

namespace Platform;

/// <summary>
/// Callbacks from background work, such as requests. They run in order at the beginning of the next frame.
/// </summary>
static class CallbackQueue
{
    static readonly ConcurrentQueue<Action> Pending = new();

    /// <summary>Whether callbacks are held back. Used by tests.</summary>
    internal static bool IsPaused { get; set; }

    internal static void Post(Action callback) => Pending.Enqueue(callback);

    internal static void Run()
    {
        if (IsPaused)
            return;

        // Callbacks that are posted during this loop run in the next frame.
        int count = Pending.Count;

        for (int i = 0; i < count && Pending.TryDequeue(out var callback); i++)
        {
            try
            {
                callback();
            }
            catch (Exception e)
            {
                Log.Exception(null, e);
            }
        }
    }

    internal static void Reset()
    {
        IsPaused = false;
        Pending.Clear();
    }
}
