using System.Security.Cryptography;
using System.Text;
using kxpackage;
using Velmira;

namespace vosk;

public static partial class Web
{
    const int MaxAttempts = 3;

    /// <summary>
    /// Signs the request and gives a source that sends it and reads the answer. The bytes are the same in every attempt,
    /// so that the server can recognise a request whose answer was lost.
    /// </summary>
    public static IObservable<TO> CallApiAsOneceObservable<TI, TO>(string path, TI data)
        where TI : RequestBaseAnonymous
        where TO : ResponseBase
    {
        string url = StringHelper.JoinPath(GetBaseUrl(), path);
        data.init();
        data.hashCode = GetHash(RecordJson.Write(data));
        byte[] body = RecordJson.Write(data);
        bool capture = captureReceivedJson;
        captureReceivedJson = false;

        return new OnceObservable<TO>((next, failed) =>
            SendWithRetries(() => Http.Post(url, body, "application/json"), answer =>
            {
                if (answer.Error != null)
                {
                    captureReceivedJson |= capture;
                    failed(new TransferException(answer.Error));
                    return;
                }
                if (capture) receivedJson = answer.Bytes;
                TO response;
                try
                {
                    response = Receive<TO>(answer.Bytes);
                }
                catch (Exception e)
                {
                    failed(e);
                    return;
                }
                next(response);
            }));
    }

    public static string GetHash(string str) => GetHash(Encoding.UTF8.GetBytes(str));

    static string GetHash(byte[] utf8) => Convert.ToHexStringLower(SHA1.HashData(utf8));

    /// <summary>A refusal, too, moves the session and the clock.</summary>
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

    /// <summary>Begins the same transfer anew while it fails, three times in all.</summary>
    internal static void SendWithRetries(Func<Transfer> start, Action<Transfer> onComplete, int attempt = 1) => start().Then(answer =>
    {
        if (answer.Error != null && attempt < MaxAttempts) SendWithRetries(start, onComplete, attempt + 1);
        else onComplete(answer);
    });
}
