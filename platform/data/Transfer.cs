using System.Text;

namespace Platform;

/// <summary>
/// A request or bundle load that runs in the background. Its result arrives at the beginning of a frame.
/// </summary>
public sealed class Transfer : IWaitable, IDisposable
{
    static CancellationTokenSource cancelAll = new();
    static int runningCount;

    readonly CancellationTokenSource cancellation = new();

    /// <summary>Null after the transfer has been canceled.</summary>
    List<Action<Transfer>>? callbacks = [];
    Bundle? bundle;
    string? text;

    /// <summary>
    /// Runs a function on another thread. The function returns the data, or an error message if it fails.
    /// </summary>
    internal Transfer(Func<Transfer, CancellationToken, Task<(byte[] Bytes, string? Error)>> work)
    {
        Interlocked.Increment(ref runningCount);
        Task.Run(() => Run(work));
    }

    public bool Done { get; private set; }

    /// <summary>
    /// The error message, or null on success. If the server returned an error, the message starts with the status code,
    /// such as "503 Service Unavailable". All other messages start with a letter.
    /// </summary>
    public string Error { get; private set; }

    /// <summary>From 0 to 1. Stays 0 until the end if the length is unknown.</summary>
    public float Progress { get; internal set; }

    public byte[] Bytes { get; private set; } = [];

    public string Text => text ??= Encoding.UTF8.GetString(Bytes);

    /// <summary>The data as a bundle, or null if it isn't one.</summary>
    public Bundle? Bundle => bundle ??= Done && Error == null ? Bundle.Open(Bytes) : null;

    /// <summary>Calls a function when the transfer completes, or in the next frame if it already has.</summary>
    public void Then(Action<Transfer> callback)
    {
        if (Done)
            CallbackQueue.Post(() => Invoke(callback));
        else
            callbacks?.Add(callback);
    }

    /// <summary>Cancels the transfer. Its callbacks won't be called.</summary>
    public void Dispose()
    {
        callbacks = null;
        cancellation.Cancel();
    }

    /// <summary>Waits until no transfers are running. Returns false if the time limit is exceeded.</summary>
    internal static bool WaitForAll(TimeSpan limit) =>
        SpinWait.SpinUntil(static () => Volatile.Read(ref runningCount) == 0, limit);

    /// <summary>Cancels all running transfers, so that their responses don't reach the next test.</summary>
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
        Bytes = bytes;
        Error = error!;
        Progress = 1;
        Done = true;
        // Discard the cached text, because it may have been read before the data arrived.
        text = null;

        foreach (var callback in callbacks?.ToArray() ?? [])
            Invoke(callback);
    }

    void Invoke(Action<Transfer> callback)
    {
        bool isCanceled = callbacks == null;
        try
        {
            if (!isCanceled)
                callback(this);
        }
        catch (Exception e)
        {
            Log.Exception(null, e);
        }
    }
}
