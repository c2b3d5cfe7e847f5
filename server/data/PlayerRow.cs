namespace Velmira.Server;

/// <summary>A player as stored: what one can be found by, and the rest as JSON.</summary>
sealed record PlayerRow(long UserId, string Uuid, string UserCode, string? Session, string? InheritCode, byte[] State);
