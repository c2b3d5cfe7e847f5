namespace vosk;

/// <summary>The server refused and said why in its own words.</summary>
public class SystemNetworkException(int errorCode, string errorMessage, Exception? innerEx)
    : AppException(errorCode, "", innerEx)
{
    public readonly string errorMessage = errorMessage;

    public SystemNetworkException(int errorCode, string errorMessage) : this(errorCode, errorMessage, null)
    {
    }
}
