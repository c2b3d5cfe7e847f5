namespace Platform;

/// <summary>A character in the font that has it. The advance is in ems.</summary>
readonly record struct Letter(int Codepoint, FontFile Font, int Glyph, float Advance);
