namespace vosk;

/// <summary>The server refused and said why in its own words.</summary>
public class SystemNetworkException(int errorCode, string errorMessage, Exception? innerEx = null) : AppException(errorCode, "", innerEx)
{
    public readonly string errorMessage = errorMessage;
}
