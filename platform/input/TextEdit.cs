namespace Platform;

/// <summary>A piece of typed text, or an editing key when there is none.</summary>
readonly record struct TextEdit(string Text, Key Key);
