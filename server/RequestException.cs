namespace Velmira.Server;

/// <summary>The request cannot be granted; nothing of it stays.</summary>
/// <param name="status">One of <see cref="vosk.SystemErrorCode"/>.</param>
sealed class RequestException(int status) : Exception($"refused with {status}")
{
    public int Status { get; } = status;
}
