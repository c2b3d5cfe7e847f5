namespace vosk;

/// <summary>
/// Error codes for problems detected by the game. HTTP errors are <see cref="WWW_ERROR"/> plus the HTTP status.
/// </summary>
public class AppErrorCode
{
    public const int SUCCESS = 0;
    public const int FATAL_ERROR = 1000;
    public const int LOGIC_ERROR = 1001;
    public const int MAINTENANCE = 9000;
    public const int NETWORK_NOT_REACHABLE_ERROR = 9001;
    public const int WWW_ERROR = 10000;
    public const int CODE_MIN = 1000;
    public const int CODE_MAX = 19999;
}
