namespace vosk;

/// <summary>
/// Thrown if all attempts to send a request have failed. The message starts with the HTTP status, if known.
/// </summary>
public class TransferException(string error) : Exception(error);
