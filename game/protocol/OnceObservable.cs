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

public static class ObservableExtensions
{
    public static IDisposable Subscribe<T>(this IObservable<T> source, Action<T> next, Action<Exception> failed) =>
        source.Subscribe(new Observer<T>(next, failed));

    class Observer<T>(Action<T> next, Action<Exception> failed) : IObserver<T>
    {
        public void OnNext(T value) => next(value);

        public void OnError(Exception error) => failed(error);

        public void OnCompleted()
        {
        }
    }
}
