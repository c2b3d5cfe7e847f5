namespace Platform;

/// <summary>Thrown if the graphics driver doesn't support what the game needs.</summary>
public sealed class NoGraphicsException(Exception cause) : Exception(cause.Message, cause);
