using System.Collections.Concurrent;

namespace Platform;

/// <summary>Results that came in from outside the frame; their callbacks run at its beginning, in order of arrival.</summary>
static class CallbackQueue
{
    static readonly ConcurrentQueue<Action> Pending = new();

    /// <summary>Keeps everything waiting, for tests of what happens meanwhile.</summary>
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
