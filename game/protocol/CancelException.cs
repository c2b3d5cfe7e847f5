namespace vosk;

public class CancelException : AppException
{
    public CancelException()
    {
    }

    public CancelException(Exception innerEx) : base(innerEx)
    {
    }
}
