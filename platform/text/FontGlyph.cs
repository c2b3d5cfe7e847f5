namespace Platform;

/// <summary>The glyph of a character in a font. The advance is in ems.</summary>
readonly record struct FontGlyph(int Codepoint, FontFile Font, int Id, float Advance);
