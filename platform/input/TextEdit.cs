namespace Platform;

/// <summary>A piece of typed text, or an editing key when there is none.</summary>
internal readonly record struct TextEdit(string Text, Key Key);
