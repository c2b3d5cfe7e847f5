using System.Collections.Concurrent;

namespace Platform;

/// <summary>
/// Runs the callbacks of requests and other background work at the beginning of a frame, in order of arrival.
/// </summary>
static class CallbackQueue
{
    static readonly ConcurrentQueue<Action> Pending = new();

    /// <summary>Whether to keep callbacks waiting. Used by tests.</summary>
    internal static bool IsPaused { get; set; }

    internal static void Post(Action callback) => Pending.Enqueue(callback);

    internal static void Run()
    {
        if (IsPaused)
            return;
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
