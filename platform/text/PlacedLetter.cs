namespace Platform;

/// <summary>
/// A character in a text. X and Y are the left end of its baseline, in units from the centre of the text box.
/// </summary>
/// <param name="Tint">Colour set by markup. With alpha 0, the label's colour is used.</param>
/// <param name="Index">Index in the text, in UTF-16 code units.</param>
readonly record struct PlacedLetter(Letter Letter, float X, float Y, Color Tint, int Index);
