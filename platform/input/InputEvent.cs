using System.Numerics;

namespace Platform;

enum InputKind
{
    Press,
    Move,
    Release,
    Cancel,

    /// <summary>The position contains how far the wheel was turned, in notches to the right and up.</summary>
    Wheel,

    KeyDown,
    KeyRepeat,
    KeyUp,
    Text,
    Compose,

    /// <summary>Accepts the unfinished word, because the input method is being stopped.</summary>
    FinishWord,
}

/// <summary>An input event from the window or a test.</summary>
/// <param name="Start">For unfinished words: start of the part being edited, or -1 for the end of the word.</param>
/// <param name="Length">For unfinished words: length of the part being edited. Can be 0.</param>
readonly record struct InputEvent(
    InputKind Kind, int TouchId = 0, Vector2 Position = default, Key Key = Key.None, string Text = "", int Start = -1, int Length = 0);
