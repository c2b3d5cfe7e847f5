using System.Collections.Concurrent;

namespace Platform;

/// <summary>Results that came in from outside the frame; their callbacks run at its beginning, in order of arrival.</summary>
static class Answers
{
    static readonly ConcurrentQueue<Action> Waiting = new();

    /// <summary>Keeps everything waiting, for tests of what happens meanwhile.</summary>
    internal static bool Held { get; set; }

    internal static void Post(Action callback) => Waiting.Enqueue(callback);

    internal static void Run()
    {
        if (Held)
            return;
        for (int count = Waiting.Count; count > 0 && Waiting.TryDequeue(out var callback); count--)
        {
            try
            {
                callback();
            }
            catch (Exception e)
            {
                Log.Fault(null, e);
            }
        }
    }

    internal static void Reset()
    {
        Held = false;
        Waiting.Clear();
    }
}
