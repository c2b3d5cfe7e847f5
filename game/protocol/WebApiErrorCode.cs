namespace vosk;

public class WebApiErrorCode : SystemErrorCode
{
    public const int SUCCESS = 0;
    public const int FAITAL = 1;
    public const int ASSET_LOAD = 2;
    public const int CODE_MAX = 999;
}
