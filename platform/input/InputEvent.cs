using System.Numerics;

namespace Platform;

enum InputKind
{
    Press,
    Move,
    Release,
    Cancel,

    /// <summary>The position tells the notches, to the right and up.</summary>
    Wheel,

    KeyDown,
    KeyRepeat,
    KeyUp,
    Text,
    Compose,

    /// <summary>The window stops the input method: the word that it has not finished counts.</summary>
    FinishWord,
}

/// <summary>Something that the player did, as the window or a test reports it.</summary>
/// <param name="Start">Of an unfinished word: where the keys change it; -1 for its end.</param>
/// <param name="Length">Of an unfinished word: how much of it the keys change from there on, or nothing.</param>
readonly record struct InputEvent(
    InputKind Kind, int Touch = 0, Vector2 Position = default, Key Key = Key.None, string Text = "", int Start = -1, int Length = 0);
