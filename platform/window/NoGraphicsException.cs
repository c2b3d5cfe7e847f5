namespace Platform;

/// <summary>No driver of this machine can draw the window.</summary>
public sealed class NoGraphicsException(Exception cause) : Exception(cause.Message, cause);
