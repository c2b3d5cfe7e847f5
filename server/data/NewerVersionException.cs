namespace Velmira.Server;

/// <summary>Thrown if the player database was last written by a newer version of the game.</summary>
public sealed class NewerVersionException() : Exception("These players were saved by a newer version of the game.");
