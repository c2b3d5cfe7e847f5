namespace Velmira.Tests;

/// <summary>A fault that a <see cref="Wire"/> simulates for some requests.</summary>
/// <param name="Path">Affects all requests whose paths end with this.</param>
/// <param name="Answer">Replaces the server's response. If null, the connection is cut.</param>
/// <param name="Arrives">Whether the request still reaches the server.</param>
/// <param name="Change">Modifies the server's response instead of replacing it.</param>
sealed record NetworkFault(string Path, string? Answer = null, bool Arrives = false, Func<string, string>? Change = null);
