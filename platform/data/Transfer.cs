using System.Text;

namespace Platform;

/// <summary>Something on its way: a request, or a bundle from the cache. It is done at the beginning of a frame.</summary>
public sealed class Transfer : IPending, IDisposable
{
    static CancellationTokenSource cancelAll = new();
    static int runningCount;

    readonly CancellationTokenSource cancellation = new();
    List<Action<Transfer>>? callbacks = [];
    Bundle? bundle;
    string? text;

    /// <summary>Runs the work outside the frame; it gives the bytes and, when it failed, the reason.</summary>
    internal Transfer(Func<Transfer, CancellationToken, Task<(byte[] Bytes, string? Error)>> work)
    {
        Interlocked.Increment(ref runningCount);
        Task.Run(() => Run(work));
    }

    public bool Done { get; private set; }

    /// <summary>
    /// Null on success. It begins with the status when the server answered with one ("503 Service Unavailable"),
    /// else with a letter.
    /// </summary>
    public string Error { get; private set; }

    public float Progress { get; internal set; }

    public byte[] Bytes { get; private set; } = [];

    public string Text => text ??= Encoding.UTF8.GetString(Bytes);

    /// <summary>The bytes opened as a bundle, or null when they are none.</summary>
    public Bundle? Bundle => bundle ??= Done && Error == null ? Bundle.Open(Bytes) : null;

    /// <summary>Calls back in the frame in which the transfer is done.</summary>
    public void Then(Action<Transfer> callback)
    {
        if (Done)
            CallbackQueue.Post(() => Invoke(callback));
        else
            callbacks?.Add(callback);
    }

    /// <summary>Gives the transfer up; nothing is called any more.</summary>
    public void Dispose()
    {
        callbacks = null;
        cancellation.Cancel();
    }

    /// <summary>Waits until no transfer is on its way, so that a test sees each answer in its next frame.</summary>
    internal static bool WaitForAll(TimeSpan limit) =>
        SpinWait.SpinUntil(static () => Volatile.Read(ref runningCount) == 0, limit);

    /// <summary>Gives up what is on its way, so that no answer reaches the next test.</summary>
    internal static void CancelAll()
    {
        cancelAll.Cancel();
        WaitForAll(TimeSpan.FromSeconds(1));
        cancelAll = new CancellationTokenSource();
    }

    async Task Run(Func<Transfer, CancellationToken, Task<(byte[] Bytes, string? Error)>> work)
    {
        (byte[] Bytes, string? Error) result;
        using var anyCancellation = CancellationTokenSource.CreateLinkedTokenSource(cancellation.Token, cancelAll.Token);
        try
        {
            result = await work(this, anyCancellation.Token);
        }
        catch (Exception e)
        {
            result = ([], $"Failed: {e.GetBaseException().Message}");
        }
        CallbackQueue.Post(() => Finish(result.Bytes, result.Error));
        Interlocked.Decrement(ref runningCount);
    }

    void Finish(byte[] bytes, string? error)
    {
        (Bytes, Error, Progress, Done) = (bytes, error!, 1, true);
        text = null;
        foreach (var callback in callbacks?.ToArray() ?? [])
            Invoke(callback);
    }

    void Invoke(Action<Transfer> callback)
    {
        try
        {
            if (callbacks != null)
                callback(this);
        }
        catch (Exception e)
        {
            Log.Exception(null, e);
        }
    }
}
