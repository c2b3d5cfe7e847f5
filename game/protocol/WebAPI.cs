using Velmira;
using vosk;

namespace net;

public delegate void onComplete<T>(T response, int error_code);

/// <summary>
/// The calls of the game server: for each request record a call that takes a callback, such as CardSell, with the fields
/// or the whole record, and one that gives a source, such as CardSellAsOnceObservable. They are generated from the
/// records, all over the two methods here.
/// </summary>
public static partial class WebAPI
{
    /// <summary>Takes a request id and opens the overlay; whoever asks for the source must subscribe to it.</summary>
    static IObservable<TO> Open<TI, TO>(string path, TI request)
        where TI : RequestBaseAnonymous
        where TO : ResponseBase
    {
        DataCommunication.Open();
        var source = vosk.Web.CallApiAsOneceObservable<TI, TO>(path, request);
        return new OnceObservable<TO>((onNext, onError) => source.Subscribe(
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

    /// <summary>Calls back once, whatever happens. On a failure the error dialog is open by then.</summary>
    static void Call<T>(onComplete<T>? callback, Func<IObservable<T>> open) where T : ResponseBase, new()
    {
        if (!vosk.Web.IsNetworkReachable())
        {
            vosk.Web.MarkUnsent();
            HandleFailure(callback, AppErrorCode.NETWORK_NOT_REACHABLE_ERROR, AppErrorCode.NETWORK_NOT_REACHABLE_ERROR, 0);
            return;
        }
        open().Subscribe(
            response => HandleResponse(callback, response),
            failure =>
            {
                switch (failure)
                {
                    case AppException refusal:
                        HandleFailure(callback, refusal.errorCode, 0, refusal.errorCode);
                        break;
                    case TransferException transfer:
                        int status = ParseHttpStatus(transfer.Message);
                        HandleFailure(callback, AppErrorCode.WWW_ERROR + status, status, 0, transfer.Message);
                        break;
                    default:
                        Log.Line($"{typeof(T).Name}: {failure.Message}");
                        HandleFailure(callback, AppErrorCode.FATAL_ERROR, 0, 0);
                        break;
                }
            });
    }

    /// <summary>
    /// A screen that stumbles over an answer would wait for its rest for ever. The server has done its part, so the player
    /// starts again with what it holds.
    /// </summary>
    static void HandleResponse<T>(onComplete<T>? callback, T response) where T : ResponseBase
    {
        try
        {
            InvokeCallback(callback, response, AppErrorCode.SUCCESS);
        }
        catch
        {
            OpenDialog(AppErrorCode.LOGIC_ERROR, 0);
            throw;
        }
    }

    static void HandleFailure<T>(onComplete<T>? callback, int code, int dialogCode, int dialogStatus, string? message = null)
        where T : ResponseBase, new()
    {
        OpenDialog(dialogCode, dialogStatus);
        InvokeCallback(callback, new T { statusCode = code, errMessage = message! }, code);
    }

    static void InvokeCallback<T>(onComplete<T>? callback, T response, int code) where T : ResponseBase
    {
        Log.Line($"---{typeof(T).Name}: err={code} statusCode={response.statusCode}");
        callback?.Invoke(response, code);
    }

    static void OpenDialog(int code, int status)
    {
        var dialog = CommonDialog.Instance;
        if (dialog != null) dialog.OpenWebAPIError(code, status);
    }

    /// <summary>The number that the first three characters make; 0 when one of them is no digit.</summary>
    static int ParseHttpStatus(string error) =>
        int.TryParse(error.AsSpan(0, Math.Min(3, error.Length)), System.Globalization.NumberStyles.None, null, out int status)
            ? status : 0;
}
