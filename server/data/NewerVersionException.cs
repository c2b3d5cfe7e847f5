namespace Velmira.Server;

/// <summary>Thrown if the player database was last written by a newer version of the game.</summary>
public sealed class NewerVersionException() : Exception("A newer version of the game has kept these players.");
