namespace Velmira.Tests;

/// <summary>A network error or an invalid response that a <see cref="TestProxy"/> simulates.</summary>
/// <param name="Path">Affects all requests whose path ends with this text.</param>
/// <param name="Response">Replaces the server's response. If null, the connection is closed without a response.</param>
/// <param name="ReachesServer">Whether the request still reaches the server.</param>
/// <param name="ModifyResponse">Modifies the server's response instead of replacing it.</param>
sealed record NetworkFault(string Path, string? Response = null, bool ReachesServer = false, Func<string, string>? ModifyResponse = null);
