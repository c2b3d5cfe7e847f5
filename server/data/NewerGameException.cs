namespace Velmira.Server;

/// <summary>The players were last kept by a newer version of the game.</summary>
public sealed class NewerGameException() : Exception("A newer version of the game has kept these players.");
