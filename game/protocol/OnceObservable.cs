namespace vosk;

/// <summary>A source of one value, or of one failure. The work begins when somebody subscribes.</summary>
public class OnceObservable<T>(Action<Action<T>, Action<Exception>> work) : IObservable<T>
{
    public IDisposable Subscribe(IObserver<T> observer)
    {
        var subscription = new Subscription();
        work(
            value =>
            {
                if (subscription.Ended) return;
                observer.OnNext(value);
                observer.OnCompleted();
            },
            failure =>
            {
                if (!subscription.Ended) observer.OnError(failure);
            });
        return subscription;
    }

    class Subscription : IDisposable
    {
        public bool Ended { get; private set; }

        public void Dispose() => Ended = true;
    }
}
