namespace Velmira.Tests;

/// <summary>What happens to some requests on the <see cref="Wire"/>.</summary>
/// <param name="Path">How the path of the troubled requests ends.</param>
/// <param name="Answer">What comes in place of the server's answer; the connection breaks off without one.</param>
/// <param name="Arrives">The server dealt with the request all the same.</param>
/// <param name="Change">What becomes of the server's answer.</param>
sealed record Trouble(string Path, string? Answer = null, bool Arrives = false, Func<string, string>? Change = null);
