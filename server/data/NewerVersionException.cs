namespace Velmira.Server;

public sealed class NewerVersionException() : Exception("These players were saved by a newer version of the game.");
