using System.Security.Cryptography;
using System.Text;
using kxpackage;
using Velmira;

namespace vosk;

public static partial class Web
{
    const int MaxAttempts = 3;

    /// <summary>
    /// Signs a request and returns an observable that sends it. All attempts send the same bytes, so that the server
    /// recognizes a request whose response was lost.
    /// </summary>
    public static IObservable<TO> CallApiAsOneceObservable<TI, TO>(string path, TI data)
        where TI : RequestBaseAnonymous
        where TO : ResponseBase
    {
        string url = StringHelper.JoinPath(GetBaseUrl(), path);
        data.init();
        data.hashCode = GetHash(RecordJson.Write(data));
        byte[] body = RecordJson.Write(data);
        bool storeJson = captureReceivedJson;
        captureReceivedJson = false;

        return new SingleValueObservable<TO>((onResponse, onError) => SendWithRetries(
            () => Http.Post(url, body, "application/json"),
            transfer => HandleTransfer(transfer, storeJson, onResponse, onError)));
    }

    public static string GetHash(string str) => GetHash(Encoding.UTF8.GetBytes(str));

    static string GetHash(byte[] utf8) => Convert.ToHexStringLower(SHA1.HashData(utf8));

    static void HandleTransfer<TO>(Transfer transfer, bool storeJson, Action<TO> onResponse, Action<Exception> onError)
        where TO : ResponseBase
    {
        if (transfer.Error != null)
        {
            // No response has arrived, so capture the next one instead.
            captureReceivedJson |= storeJson;
            onError(new TransferException(transfer.Error));
            return;
        }

        if (storeJson) receivedJson = transfer.Bytes;

        TO response;
        try
        {
            response = Receive<TO>(transfer.Bytes);
        }
        catch (Exception e)
        {
            onError(e);
            return;
        }

        onResponse(response);
    }

    /// <summary>Parses a response. Updates the session and the clock even if the response contains an error.</summary>
    static TO Receive<TO>(byte[] json) where TO : ResponseBase
    {
        var response = RecordJson.Read<TO>(json);
        if (!string.IsNullOrEmpty(response.sessionId)) sessionId = response.sessionId;
        if (response.time != 0) DateTimeHelper.RegisterServerTime(response.time);

        return response.statusCode switch
        {
            0 => response,
            < SystemErrorCode.SERVER_ERROR => throw new SystemNetworkException(response.statusCode, response.errMessage),
            _ => throw new AppException(response.statusCode),
        };
    }

    /// <summary>Sends a request. If it fails, sends it again, up to three times in total.</summary>
    internal static void SendWithRetries(Func<Transfer> start, Action<Transfer> onComplete, int attempt = 1)
    {
        start().Then(transfer =>
        {
            if (transfer.Error != null && attempt < MaxAttempts) SendWithRetries(start, onComplete, attempt + 1);
            else onComplete(transfer);
        });
    }
}
