namespace Platform;

/// <summary>A letter of a text with the place of its baseline's left end, in units from the middle of the box.</summary>
/// <param name="Tint">The colour that markup gives it; with alpha 0 it has that of the label.</param>
/// <param name="At">Its place in the text, in UTF-16.</param>
readonly record struct PlacedLetter(Letter Letter, float X, float Y, Color Tint, int At);
