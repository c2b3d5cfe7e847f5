namespace vosk;

/// <summary>
/// Error codes for server requests. Codes up to <see cref="CODE_MAX"/> are errors in the game itself.
/// </summary>
public class WebApiErrorCode : SystemErrorCode
{
    public const int SUCCESS = 0;
    public const int FAITAL = 1;
    public const int ASSET_LOAD = 2;
    public const int CODE_MAX = 999;
}
