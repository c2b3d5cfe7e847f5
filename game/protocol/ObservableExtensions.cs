namespace vosk;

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
