namespace vosk;

/// <summary>No attempt brought an answer. The text begins with the HTTP status when the server gave one.</summary>
public class TransferException(string error) : Exception(error);
