using Velmira;
using vosk;

namespace net;

public delegate void onComplete<T>(T response, int error_code);

/// <summary>
/// Sends requests to the game server. Two methods are generated for each request record. For example, <c>CardSell</c>
/// takes a callback, and <c>CardSellAsOnceObservable</c> returns an observable.
/// </summary>
public static partial class WebAPI
{
    /// <summary>
    /// Opens the loading overlay and returns an observable that sends the request when the caller subscribes. The
    /// overlay closes after the response.
    /// </summary>
    static IObservable<TO> Open<TI, TO>(string path, TI request)
        where TI : RequestBaseAnonymous
        where TO : ResponseBase
    {
        DataCommunication.Open();
        var source = vosk.Web.CallApiAsOneceObservable<TI, TO>(path, request);
        return new SingleValueObservable<TO>((onNext, onError) => source.Subscribe(
            response =>
            {
                DataCommunication.Close();
                onNext(response);
            },
            error =>
            {
                DataCommunication.Close();
                onError(error);
            }));
    }

    /// <summary>
    /// Sends a request and calls the callback exactly once. After an error, opens the error dialog first.
    /// </summary>
    static void Call<T>(onComplete<T>? callback, Func<IObservable<T>> send) where T : ResponseBase, new()
    {
        if (!vosk.Web.IsNetworkReachable())
        {
            vosk.Web.MarkRequestAsUnsent();
            const int code = AppErrorCode.NETWORK_NOT_REACHABLE_ERROR;
            HandleFailure(callback, code, dialogErrorCode: code);
            return;
        }

        send().Subscribe(
            response => HandleResponse(callback, response),
            exception => HandleException(callback, exception));
    }

    /// <summary>
    /// Passes a response to the callback. If the callback throws, the screen can't continue, so this shows an error
    /// dialog that restarts the game.
    /// </summary>
    static void HandleResponse<T>(onComplete<T>? callback, T response) where T : ResponseBase
    {
        try
        {
            InvokeCallback(callback, response, AppErrorCode.SUCCESS);
        }
        catch
        {
            OpenDialog(AppErrorCode.LOGIC_ERROR, serverStatus: 0);
            throw;
        }
    }

    static void HandleException<T>(onComplete<T>? callback, Exception exception) where T : ResponseBase, new()
    {
        switch (exception)
        {
            case AppException error:
                HandleFailure(callback, error.errorCode, serverStatus: error.errorCode);
                break;

            case TransferException error:
                int httpStatus = ParseHttpStatus(error.Message);
                HandleFailure(callback, AppErrorCode.WWW_ERROR + httpStatus, dialogErrorCode: httpStatus, message: error.Message);
                break;

            default:
                Log.Line($"{typeof(T).Name}: {exception.Message}");
                HandleFailure(callback, AppErrorCode.FATAL_ERROR);
                break;
        }
    }

    /// <param name="code">The error code for the callback.</param>
    /// <param name="dialogErrorCode">The error code shown in the dialog.</param>
    /// <param name="serverStatus">The server's status code, which determines the dialog's text and buttons.</param>
    static void HandleFailure<T>(onComplete<T>? callback, int code, int dialogErrorCode = 0, int serverStatus = 0, string? message = null)
        where T : ResponseBase, new()
    {
        OpenDialog(dialogErrorCode, serverStatus);
        InvokeCallback(callback, new T { statusCode = code, errMessage = message! }, code);
    }

    static void InvokeCallback<T>(onComplete<T>? callback, T response, int code) where T : ResponseBase
    {
        Log.Line($"---{typeof(T).Name}: err={code} statusCode={response.statusCode}");
        callback?.Invoke(response, code);
    }

    static void OpenDialog(int errorCode, int serverStatus)
    {
        var dialog = CommonDialog.Instance;
        if (dialog != null) dialog.OpenWebAPIError(errorCode, serverStatus);
    }

    /// <summary>Returns the HTTP status at the start of an error message, or 0 if there is none.</summary>
    static int ParseHttpStatus(string error)
    {
        ReadOnlySpan<char> digits = error.AsSpan(0, Math.Min(3, error.Length));
        return int.TryParse(digits, System.Globalization.NumberStyles.None, null, out int status) ? status : 0;
    }
}
