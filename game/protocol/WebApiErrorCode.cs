namespace vosk;

/// <summary>Codes of <see cref="AppException"/>: those that a server sends, and below them the game's own.</summary>
public class WebApiErrorCode : SystemErrorCode
{
    public const int SUCCESS = 0;
    public const int FAITAL = 1;
    public const int ASSET_LOAD = 2;
    public const int CODE_MAX = 999;
}
