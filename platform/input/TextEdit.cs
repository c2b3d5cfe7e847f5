namespace Platform;

/// <summary>Typed text, or an editing key if the text is empty.</summary>
readonly record struct TextEdit(string Text, Key Key);
