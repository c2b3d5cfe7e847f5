namespace vosk;

public static class ObservableExtensions
{
    public static IDisposable Subscribe<T>(this IObservable<T> source, Action<T> onNext, Action<Exception> onError) =>
        source.Subscribe(new Observer<T>(onNext, onError));

    class Observer<T>(Action<T> onNext, Action<Exception> onError) : IObserver<T>
    {
        public void OnNext(T value) => onNext(value);

        public void OnError(Exception error) => onError(error);

        public void OnCompleted()
        {
        }
    }
}
