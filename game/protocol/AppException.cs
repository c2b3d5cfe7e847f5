namespace vosk;

/// <summary>The server refused, with one of <see cref="SystemErrorCode"/>.</summary>
public class AppException(int errorCode) : Exception($"errorCode: {errorCode}")
{
    public readonly int errorCode = errorCode;
}
