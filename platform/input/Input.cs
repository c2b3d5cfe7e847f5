using System.Numerics;
using System.Runtime.InteropServices;

namespace Platform;

/// <summary>The player's touch, mouse and keyboard input in the current frame.</summary>
public static class Input
{
    const int KeyCount = (int)Key.F12 + 1;

    static readonly Queue<InputEvent> PendingEvents = new();
    static readonly List<Touch> ActiveTouches = [];
    static readonly List<Vector2> TouchPathPoints = [];
    static readonly int[] PressedFrames = new int[KeyCount];
    static readonly int[] ReleasedFrames = new int[KeyCount];
    static readonly bool[] HeldKeys = new bool[KeyCount];

    /// <summary>
    /// The text most recently committed by <see cref="CommitComposition"/>. Cleared when the player types again. Some
    /// input methods send this text a second time, which must be ignored.
    /// </summary>
    static string committedText = "";

    /// <summary>
    /// All touches, in the order in which they began. A touch that ends stays in the list for that frame.
    /// </summary>
    public static Touch[] Touches { get; private set; } = [];

    /// <summary>
    /// Positions of touch 0 since the previous frame, ending with its current position. Empty if there is no touch.
    /// </summary>
    public static ReadOnlySpan<Vector2> TouchPath => CollectionsMarshal.AsSpan(TouchPathPoints);

    /// <summary>
    /// Whether touch 0 is the second tap of a double tap and hits something that appeared only after the first tap.
    /// Screens that handle touches themselves should ignore such a tap.
    /// </summary>
    public static bool IsSecondTap => WidgetEvents.IsSecondTap;

    /// <summary>Position of the mouse or touch 0, in <see cref="Screen"/> pixels from the lower left.</summary>
    public static Vector2 Mouse { get; private set; }

    /// <summary>How far the mouse wheel was turned in this frame, in notches to the right and up.</summary>
    internal static Vector2 Wheel { get; private set; }

    /// <summary>Text and editing keys typed in this frame.</summary>
    internal static List<TextEdit> Edits { get; } = [];

    /// <summary>The text that the player is composing with an input method and hasn't committed yet.</summary>
    internal static string Composition { get; private set; } = "";

    /// <summary>
    /// The part of <see cref="Composition"/> that is being edited. Empty if there is only a caret at that position.
    /// </summary>
    internal static (int From, int To) EditedPart { get; private set; }

    public static bool IsHeld(Key key) => HeldKeys[(int)key];

    /// <summary>Returns whether the key was pressed in this frame.</summary>
    public static bool WasPressed(Key key) => PressedFrames[(int)key] == Clock.Frame;

    /// <summary>Returns whether the key was released in this frame.</summary>
    public static bool WasReleased(Key key) => ReleasedFrames[(int)key] == Clock.Frame;

    /// <summary>Returns the object with the topmost collider at a pixel, or null.</summary>
    public static SceneObject Pick(Vector2 pixel) => TouchMap.FindCollider(pixel).Component?.Self!;

    /// <summary>Queues an event. It takes effect in the next frame.</summary>
    internal static void Enqueue(InputEvent inputEvent) => PendingEvents.Enqueue(inputEvent);

    /// <summary>Commits the text being composed and returns it. The caller must add it to the text field.</summary>
    internal static string CommitComposition()
    {
        string word = Composition;
        if (word.Length > 0)
        {
            committedText = word;
            ClearComposition();
        }
        return word;
    }

    /// <summary>Applies the events that have arrived since the previous frame.</summary>
    internal static void Read()
    {
        ClearPreviousFrame();
        // An event that would undo a change from this frame waits for the next frame. Otherwise, game code would miss
        // quick taps.
        while (PendingEvents.TryPeek(out var inputEvent) && TryApply(inputEvent))
            PendingEvents.Dequeue();
        int first = ActiveTouches.FindIndex(static t => t.Id == 0);
        if (first >= 0 && TouchPathPoints.Count == 0)
            TouchPathPoints.Add(ActiveTouches[first].Position);
        if (Touches.Length != ActiveTouches.Count)
            Touches = new Touch[ActiveTouches.Count];
        ActiveTouches.CopyTo(Touches);
    }

    /// <summary>Discards the input of the previous frame, but keeps touches that haven't ended.</summary>
    static void ClearPreviousFrame()
    {
        Edits.Clear();
        TouchPathPoints.Clear();
        Wheel = default;
        ActiveTouches.RemoveAll(static t => t.Phase is TouchPhase.Ended or TouchPhase.Canceled);
        for (int i = 0; i < ActiveTouches.Count; i++)
            ActiveTouches[i] = ActiveTouches[i] with { Phase = TouchPhase.Stationary, Delta = Vector2.Zero };
    }

    internal static void Reset()
    {
        PendingEvents.Clear();
        ActiveTouches.Clear();
        TouchPathPoints.Clear();
        Touches = [];
        Array.Clear(HeldKeys);
        Array.Clear(PressedFrames);
        Array.Clear(ReleasedFrames);
        Edits.Clear();
        committedText = "";
        ClearComposition();
        Mouse = Wheel = default;
    }

    /// <summary>Returns false if the event must wait for the next frame.</summary>
    static bool TryApply(InputEvent inputEvent)
    {
        switch (inputEvent.Kind)
        {
            case InputKind.KeyDown:
                if (!TryPress(inputEvent.Key))
                    return false;
                // Keep the committed text if no text field has the focus. Some input methods send it again when the
                // next field gets the focus.
                if (TextInput.Current != null)
                    committedText = "";
                AddEdit(inputEvent.Key);
                return true;
            case InputKind.KeyRepeat:
                AddEdit(inputEvent.Key);
                return true;
            case InputKind.KeyUp:
                return TryRelease(inputEvent.Key);
            case InputKind.Text:
                ClearComposition();
                // Skip the committed text if it is sent again. Long text arrives in several parts.
                if (committedText.StartsWith(inputEvent.Text, StringComparison.Ordinal))
                    committedText = committedText[inputEvent.Text.Length..];
                else
                    AddText(inputEvent.Text);
                return true;
            case InputKind.Compose:
                Compose(inputEvent.Text, inputEvent.Start, inputEvent.Length);
                return true;
            case InputKind.Commit:
                Edits.Add(new TextEdit(CommitComposition(), Key.None));
                return true;
            case InputKind.Wheel:
                Wheel += inputEvent.Position;
                return true;
            default:
                return TryApplyTouch(inputEvent);
        }
    }

    /// <summary>Updates the text being composed and the part of it that is being edited.</summary>
    static void Compose(string word, int start, int length)
    {
        Composition = word;
        int partStart = start < 0 ? word.Length : Math.Min(start, word.Length);
        int partEnd = Math.Clamp(partStart + length, partStart, word.Length);
        EditedPart = (partStart, partEnd);
        if (word.Length > 0)
            committedText = "";
    }

    static void ClearComposition()
    {
        Composition = "";
        EditedPart = default;
    }

    /// <summary>
    /// Adds an editing key. Ignores it while the player is composing text, because the input method handles the key
    /// then.
    /// </summary>
    static void AddEdit(Key key)
    {
        if (Composition.Length == 0)
            Edits.Add(new TextEdit("", key));
    }

    /// <summary>
    /// Adds text. Removes an Enter key right before it, because old input methods also send the key that committed the
    /// text.
    /// </summary>
    static void AddText(string text)
    {
        if (Edits.Count > 0 && Edits[^1].Key is Key.Enter or Key.KeypadEnter)
            Edits.RemoveAt(Edits.Count - 1);
        Edits.Add(new TextEdit(text, Key.None));
    }

    /// <summary>Returns false if the event must wait for the next frame.</summary>
    static bool TryApplyTouch(InputEvent inputEvent)
    {
        int index = ActiveTouches.FindIndex(t => t.Id == inputEvent.TouchId);
        if (inputEvent.Kind != InputKind.Cancel && inputEvent.TouchId == 0)
            Mouse = inputEvent.Position;
        if (inputEvent.Kind == InputKind.Press)
            return TryBeginTouch(inputEvent, index);
        bool hasEnded = index < 0 || ActiveTouches[index].Phase is TouchPhase.Ended or TouchPhase.Canceled;
        if (hasEnded)
            return true;
        if (inputEvent.Kind == InputKind.Move)
        {
            MoveTouch(inputEvent, index);
            return true;
        }
        return TryEndTouch(inputEvent, index);
    }

    static bool TryBeginTouch(InputEvent inputEvent, int index)
    {
        if (index >= 0)
        {
            // If the previous touch ended in this frame, the new one must wait until the next frame. If the previous
            // touch is still active, ignore the event.
            bool mustWait = ActiveTouches[index].Phase is TouchPhase.Ended or TouchPhase.Canceled;
            return !mustWait;
        }
        ActiveTouches.Add(new Touch(inputEvent.TouchId, TouchPhase.Began, inputEvent.Position, Vector2.Zero));
        AddToPath(inputEvent);
        // Touch 0 also counts as the left mouse button.
        return inputEvent.TouchId != 0 || TryPress(Key.MouseLeft);
    }

    static void MoveTouch(InputEvent inputEvent, int index)
    {
        AddToPath(inputEvent);
        var touch = ActiveTouches[index];
        if (touch.Phase == TouchPhase.Began)
        {
            ActiveTouches[index] = touch with { Position = inputEvent.Position };
            return;
        }
        ActiveTouches[index] = touch with
        {
            Phase = TouchPhase.Moved,
            Position = inputEvent.Position,
            Delta = touch.Delta + inputEvent.Position - touch.Position,
        };
    }

    static bool TryEndTouch(InputEvent inputEvent, int index)
    {
        var touch = ActiveTouches[index];
        // Each touch lasts at least one frame.
        if (touch.Phase == TouchPhase.Began)
            return false;
        bool isCanceled = inputEvent.Kind == InputKind.Cancel;
        if (!isCanceled)
            AddToPath(inputEvent);
        var endPosition = isCanceled ? touch.Position : inputEvent.Position;
        ActiveTouches[index] = touch with
        {
            Phase = isCanceled ? TouchPhase.Canceled : TouchPhase.Ended,
            Position = endPosition,
            Delta = touch.Delta + endPosition - touch.Position,
        };
        return inputEvent.TouchId != 0 || TryRelease(Key.MouseLeft);
    }

    static void AddToPath(InputEvent inputEvent)
    {
        if (inputEvent.TouchId == 0)
            TouchPathPoints.Add(inputEvent.Position);
    }

    static bool TryPress(Key key)
    {
        if (WasReleased(key))
            return false;
        if (!HeldKeys[(int)key])
        {
            HeldKeys[(int)key] = true;
            PressedFrames[(int)key] = Clock.Frame;
        }
        return true;
    }

    static bool TryRelease(Key key)
    {
        if (WasPressed(key))
            return false;
        if (HeldKeys[(int)key])
        {
            HeldKeys[(int)key] = false;
            ReleasedFrames[(int)key] = Clock.Frame;
        }
        return true;
    }
}
