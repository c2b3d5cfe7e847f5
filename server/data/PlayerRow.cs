namespace Velmira.Server;

/// <summary>A player as stored in the database: the lookup keys, and everything else as JSON.</summary>
sealed record PlayerRow(long UserId, string Uuid, string UserCode, string? Session, string? InheritCode, byte[] State);
