namespace Platform;

/// <summary>A character with the font that contains it. The advance is in ems.</summary>
readonly record struct Letter(int Codepoint, FontFile Font, int Glyph, float Advance);
