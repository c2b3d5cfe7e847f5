namespace vosk;

/// <summary>An exception with the error code for the request's callback.</summary>
public class AppException(int errorCode, string message = "", Exception? innerException = null)
    : Exception($"errorCode: {errorCode}, {message}", innerException)
{
    public readonly int errorCode = errorCode;

    public AppException(string message = "") : this(WebApiErrorCode.FAITAL, message)
    {
    }

    public AppException(Exception ex) : this(WebApiErrorCode.FAITAL, "", ex)
    {
    }
}
