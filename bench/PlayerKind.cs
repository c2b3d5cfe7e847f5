namespace Velmira.Bench;

/// <summary>The speed and skill of a simulated player.</summary>
/// <param name="ThinkTime">Seconds that the player needs to find the next chain.</param>
/// <param name="PieceTime">Seconds that the player needs to reach the next piece of a chain.</param>
/// <param name="NoticedChainFraction">Fraction of the possible chains that the player notices.</param>
/// <param name="MaxChainLength">Maximum length of a chain, in pieces.</param>
/// <param name="FeverTapTime">Seconds between two taps during a fever.</param>
/// <param name="RhythmScore">Points that the player gets in a rhythm game.</param>
sealed record PlayerKind(
    string Name, float ThinkTime, float PieceTime, float NoticedChainFraction, int MaxChainLength, float FeverTapTime, int RhythmScore = 0);
