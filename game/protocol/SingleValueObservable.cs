namespace vosk;

/// <summary>
/// An observable that emits a single value or an error. The operation starts when an observer subscribes.
/// </summary>
public class SingleValueObservable<T>(Action<Action<T>, Action<Exception>> start) : IObservable<T>
{
    public IDisposable Subscribe(IObserver<T> observer)
    {
        var subscription = new Subscription();
        start(
            value =>
            {
                if (subscription.Ended) return;
                observer.OnNext(value);
                observer.OnCompleted();
            },
            error =>
            {
                if (!subscription.Ended) observer.OnError(error);
            });

        return subscription;
    }

    class Subscription : IDisposable
    {
        public bool Ended { get; private set; }

        public void Dispose() => Ended = true;
    }
}
