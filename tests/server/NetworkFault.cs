namespace Velmira.Tests;

/// <summary>A fault that a <see cref="TestProxy"/> simulates for some requests.</summary>
/// <param name="Path">Affects all requests whose paths end with this.</param>
/// <param name="Response">Replaces the server's response. If null, the connection is cut.</param>
/// <param name="ReachesServer">Whether the request still reaches the server.</param>
/// <param name="ModifyResponse">Modifies the server's response instead of replacing it.</param>
sealed record NetworkFault(string Path, string? Response = null, bool ReachesServer = false, Func<string, string>? ModifyResponse = null);
