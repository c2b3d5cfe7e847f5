namespace Velmira.Bench;

/// <summary>How well somebody plays.</summary>
/// <param name="ThinkTime">Seconds until the next chain is found.</param>
/// <param name="PieceTime">Seconds in which the finger reaches the next piece.</param>
/// <param name="ChainShare">Share of the possible chains that are noticed.</param>
/// <param name="MaxChainLength">Pieces of the longest chain that is traced.</param>
/// <param name="FeverTapTime">Seconds between two taps in a fever.</param>
/// <param name="LevelsPerStage">Levels that the idols gain from one stage to the next.</param>
/// <param name="RhythmScore">What the rhythm part brings.</param>
sealed record PlayerKind(string Name, float ThinkTime, float PieceTime, float ChainShare, int MaxChainLength, float FeverTapTime, float LevelsPerStage, int RhythmScore);
