namespace vosk;

public class CancelException(Exception? innerEx = null) : AppException(WebApiErrorCode.FAITAL, "", innerEx);
