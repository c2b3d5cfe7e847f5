namespace Platform;

/// <summary>Thrown if the graphics driver can't draw the window.</summary>
public sealed class NoGraphicsException(Exception cause) : Exception(cause.Message, cause);
