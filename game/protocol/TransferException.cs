namespace vosk;

/// <summary>Thrown if all attempts to send a request have failed. The message starts with the HTTP status, if there is one.</summary>
public class TransferException(string error) : Exception(error);
