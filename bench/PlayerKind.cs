namespace Velmira.Bench;

/// <summary>How well somebody plays.</summary>
/// <param name="Think">Seconds until the next chain is found.</param>
/// <param name="Piece">Seconds in which the finger reaches the next piece.</param>
/// <param name="Sees">Share of the possible chains that are noticed.</param>
/// <param name="Longest">Pieces of the longest chain that is traced.</param>
/// <param name="FeverTap">Seconds between two taps in a fever.</param>
/// <param name="Lessons">Levels that the idols gain from one stage to the next.</param>
/// <param name="Rhythm">What the rhythm part brings.</param>
sealed record PlayerKind(string Name, float Think, float Piece, float Sees, int Longest, float FeverTap, float Lessons, int Rhythm);
