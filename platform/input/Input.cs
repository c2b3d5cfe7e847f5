using System.Numerics;
using System.Runtime.InteropServices;

namespace Platform;

/// <summary>The player's touch, mouse and keyboard input in the current frame.</summary>
public static class Input
{
    const int KeyCount = (int)Key.F12 + 1;

    /// <summary>The touch that represents the mouse. It also presses <see cref="Key.MouseLeft"/>.</summary>
    const int MainTouchId = 0;

    static readonly Queue<InputEvent> PendingEvents = new();
    static readonly List<Touch> ActiveTouches = [];
    static readonly List<Vector2> TouchPathPoints = [];
    static readonly int[] PressFrames = new int[KeyCount];
    static readonly int[] ReleaseFrames = new int[KeyCount];
    static readonly bool[] HeldKeys = new bool[KeyCount];

    /// <summary>
    /// The text most recently committed by <see cref="CommitComposition"/>. Some input methods send it a second time,
    /// which must be ignored. Cleared when the player types again.
    /// </summary>
    static string committedTextToIgnore = "";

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
    public static Vector2 MousePosition { get; private set; }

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
    public static bool WasPressed(Key key) => PressFrames[(int)key] == Clock.Frame;

    /// <summary>Returns whether the key was released in this frame.</summary>
    public static bool WasReleased(Key key) => ReleaseFrames[(int)key] == Clock.Frame;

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
            // Some input methods also send the committed text as an event.
            committedTextToIgnore = word;
            ClearComposition();
        }

        return word;
    }

    /// <summary>Applies the events that have arrived since the previous frame.</summary>
    internal static void Read()
    {
        ClearPreviousFrame();
        while (PendingEvents.TryPeek(out var inputEvent))
        {
            // The mouse position is always up to date, even if the event itself has to wait.
            UpdateMouse(inputEvent);
            if (MustWait(inputEvent))
                break;

            PendingEvents.Dequeue();
            Apply(inputEvent);
        }

        if (TouchPathPoints.Count == 0)
            AddRestingTouchToPath();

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

        ActiveTouches.RemoveAll(static touch => touch.HasEnded);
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
        Array.Clear(PressFrames);
        Array.Clear(ReleaseFrames);

        Edits.Clear();
        committedTextToIgnore = "";
        ClearComposition();
        MousePosition = Wheel = default;
    }

    /// <summary>
    /// Returns whether an event must wait for the next frame, because the same key or touch was already pressed or
    /// released in the current one. Without the wait, game code would miss quick taps.
    /// </summary>
    static bool MustWait(InputEvent inputEvent) => inputEvent.Kind switch
    {
        InputKind.KeyDown => WasReleased(inputEvent.Key),
        InputKind.KeyUp => WasPressed(inputEvent.Key),
        InputKind.Press => GetTouchPhase(inputEvent.TouchId) is TouchPhase.Ended or TouchPhase.Canceled,
        InputKind.Release or InputKind.Cancel => GetTouchPhase(inputEvent.TouchId) is TouchPhase.Began,
        _ => false,
    };

    static void Apply(InputEvent inputEvent)
    {
        switch (inputEvent.Kind)
        {
            case InputKind.Press:
                BeginTouch(inputEvent);
                break;
            case InputKind.Move:
                MoveTouch(inputEvent);
                break;
            case InputKind.Release or InputKind.Cancel:
                EndTouch(inputEvent);
                break;

            case InputKind.Wheel:
                Wheel += inputEvent.Position;
                break;

            case InputKind.KeyDown:
                Press(inputEvent.Key);
                AddEdit(inputEvent.Key);
                // The player is typing again, so the next text is new.
                if (TextInput.Current != null)
                    committedTextToIgnore = "";
                break;
            case InputKind.KeyRepeat:
                AddEdit(inputEvent.Key);
                break;
            case InputKind.KeyUp:
                Release(inputEvent.Key);
                break;

            case InputKind.Text:
                ReceiveText(inputEvent.Text);
                break;
            case InputKind.Compose:
                SetComposition(inputEvent.Text, inputEvent.Start, inputEvent.Length);
                break;
            case InputKind.Commit:
                Edits.Add(new TextEdit(CommitComposition(), Key.None));
                break;
            default:
                break;
        }
    }

    /// <summary>
    /// Adds typed text. Skips committed text that the input method sends again, which may arrive in several parts.
    /// </summary>
    static void ReceiveText(string text)
    {
        ClearComposition();
        bool isSentAgain = committedTextToIgnore.StartsWith(text, StringComparison.Ordinal);
        if (isSentAgain)
            committedTextToIgnore = committedTextToIgnore[text.Length..];
        else
            AddText(text);
    }

    /// <summary>Updates the text being composed and the part of it that is being edited.</summary>
    static void SetComposition(string text, int start, int length)
    {
        Composition = text;
        bool isAtEnd = start < 0;
        int partStart = isAtEnd ? text.Length : Math.Min(start, text.Length);
        int partEnd = Math.Clamp(partStart + length, partStart, text.Length);
        EditedPart = (partStart, partEnd);

        // The player is typing again, so the next text is new, even if it matches the committed text.
        if (text.Length > 0)
            committedTextToIgnore = "";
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
    /// Adds text. Drops an Enter key press right before it, because old input methods also send the key that committed
    /// the text.
    /// </summary>
    static void AddText(string text)
    {
        bool followsEnter = Edits.Count > 0 && Edits[^1].Key is Key.Enter or Key.KeypadEnter;
        if (followsEnter)
            Edits.RemoveAt(Edits.Count - 1);
        Edits.Add(new TextEdit(text, Key.None));
    }

    static void UpdateMouse(InputEvent inputEvent)
    {
        bool hasPosition = inputEvent.Kind is InputKind.Press or InputKind.Move or InputKind.Release;
        if (hasPosition && inputEvent.TouchId == MainTouchId)
            MousePosition = inputEvent.Position;
    }

    static void BeginTouch(InputEvent inputEvent)
    {
        bool isAlreadyActive = FindTouch(inputEvent.TouchId) >= 0;
        if (isAlreadyActive)
            return;

        ActiveTouches.Add(new Touch(inputEvent.TouchId, TouchPhase.Began, inputEvent.Position, Vector2.Zero));
        AddToPath(inputEvent);
        if (inputEvent.TouchId == MainTouchId)
            Press(Key.MouseLeft);
    }

    static void MoveTouch(InputEvent inputEvent)
    {
        int index = FindTouch(inputEvent.TouchId);
        if (index < 0 || ActiveTouches[index].HasEnded)
            return;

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

    static void EndTouch(InputEvent inputEvent)
    {
        int index = FindTouch(inputEvent.TouchId);
        if (index < 0 || ActiveTouches[index].HasEnded)
            return;

        var touch = ActiveTouches[index];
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

        if (inputEvent.TouchId == MainTouchId)
            Release(Key.MouseLeft);
    }

    static void AddToPath(InputEvent inputEvent)
    {
        if (inputEvent.TouchId == MainTouchId)
            TouchPathPoints.Add(inputEvent.Position);
    }

    static void AddRestingTouchToPath()
    {
        int index = FindTouch(MainTouchId);
        if (index >= 0)
            TouchPathPoints.Add(ActiveTouches[index].Position);
    }

    /// <summary>Returns the index in <see cref="ActiveTouches"/>, or -1 if there is no such touch.</summary>
    static int FindTouch(int id)
    {
        for (int i = 0; i < ActiveTouches.Count; i++)
        {
            if (ActiveTouches[i].Id == id)
                return i;
        }

        return -1;
    }

    static TouchPhase? GetTouchPhase(int id)
    {
        int index = FindTouch(id);
        return index < 0 ? null : ActiveTouches[index].Phase;
    }

    static void Press(Key key)
    {
        if (!HeldKeys[(int)key])
        {
            HeldKeys[(int)key] = true;
            PressFrames[(int)key] = Clock.Frame;
        }
    }

    static void Release(Key key)
    {
        if (HeldKeys[(int)key])
        {
            HeldKeys[(int)key] = false;
            ReleaseFrames[(int)key] = Clock.Frame;
        }
    }
}
