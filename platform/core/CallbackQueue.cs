using System.Collections.Concurrent;

namespace Platform;

/// <summary>Callbacks from background work, such as requests. They run in order at the beginning of a frame.</summary>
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
        for (int count = Pending.Count; count > 0 && Pending.TryDequeue(out var callback); count--)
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
