namespace Velmira.Server;

/// <summary>Thrown if a request isn't allowed. All changes made by the request are rolled back.</summary>
/// <param name="status">The status code to return, from <see cref="vosk.SystemErrorCode"/>.</param>
sealed class RequestException(int status) : Exception($"Request rejected with status {status}")
{
    public int Status { get; } = status;
}
