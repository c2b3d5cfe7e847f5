namespace vosk;

/// <summary>An error response with a message from the server.</summary>
public class SystemNetworkException(int errorCode, string errorMessage, Exception? innerEx = null) : AppException(errorCode, "", innerEx)
{
    public readonly string errorMessage = errorMessage;
}
