using System.Numerics;

namespace Platform;

enum InputKind
{
    Press,
    Move,
    Release,
    Cancel,

    /// <summary>
    /// The mouse wheel was turned. <see cref="InputEvent.Position"/> is the number of notches to the right and up.
    /// </summary>
    Wheel,

    KeyDown,
    KeyRepeat,
    KeyUp,
    Text,
    Compose,

    /// <summary>Commits the text being composed, because the input method is being stopped.</summary>
    Commit,
}

/// <summary>An input event from the window or a test.</summary>
/// <param name="Start">For text being composed: start of the part being edited, or -1 for the end of the text.</param>
/// <param name="Length">For text being composed: length of the part being edited. Can be 0.</param>
readonly record struct InputEvent(
    InputKind Kind, int TouchId = 0, Vector2 Position = default, Key Key = Key.None, string Text = "", int Start = -1, int Length = 0);
