namespace Platform;

/// <summary>
/// A glyph at its position in a text box. X and Y are the left end of its baseline, in units from the box's center.
/// </summary>
/// <param name="Tint">Color set by markup. With alpha 0, the label's color is used.</param>
/// <param name="Index">Index in the text, in UTF-16 code units.</param>
readonly record struct PlacedGlyph(FontGlyph Glyph, float X, float Y, Color Tint, int Index);
