using System.Numerics;
using System.Runtime.InteropServices;

namespace Platform;

/// <summary>What the player does with fingers, mouse and keys in this frame.</summary>
public static class Input
{
    const int KeyCount = (int)Key.F12 + 1;

    static readonly Queue<InputEvent> PendingEvents = new();
    static readonly List<Touch> ActiveTouches = [];
    static readonly List<Vector2> TouchPath = [];
    static readonly int[] PressedFrames = new int[KeyCount];
    static readonly int[] ReleasedFrames = new int[KeyCount];
    static readonly bool[] HeldKeys = new bool[KeyCount];

    /// <summary>An unfinished word that has counted, until the player types on. Some input methods still hand it in.</summary>
    static string finishedWord = "";

    /// <summary>All touches, in the order in which they began. An ended one is listed for one more frame.</summary>
    public static Touch[] Touches { get; private set; } = [];

    /// <summary>All places that touch 0 has reached since the last frame, where it is now as the last; none without a touch.</summary>
    public static ReadOnlySpan<Vector2> Way => CollectionsMarshal.AsSpan(TouchPath);

    /// <summary>Touch 0 is the second of a double tap: it was meant for what the first one clicked, not for what came of that.</summary>
    public static bool IsSecondTap => WidgetEvents.IsSecondTap;

    /// <summary>The pointer, in pixels from the lower left.</summary>
    public static Vector2 Mouse { get; private set; }

    /// <summary>Notches that the mouse wheel was turned in this frame, to the right and up.</summary>
    internal static Vector2 Wheel { get; private set; }

    /// <summary>What was typed in this frame.</summary>
    internal static List<TextEdit> Edits { get; } = [];

    /// <summary>Text that the system's input method has not finished yet.</summary>
    internal static string UnfinishedWord { get; private set; } = "";

    /// <summary>The part of it that the keys change now; empty where they only add and take away.</summary>
    internal static (int From, int To) EditedPart { get; private set; }

    public static bool IsHeld(Key key) => HeldKeys[(int)key];

    /// <summary>Pressed in this frame.</summary>
    public static bool WasPressed(Key key) => PressedFrames[(int)key] == Clock.Frame;

    /// <summary>Released in this frame.</summary>
    public static bool WasReleased(Key key) => ReleasedFrames[(int)key] == Clock.Frame;

    /// <summary>The object of the topmost collider at a pixel, or null.</summary>
    public static SceneObject Pick(Vector2 pixel) => TouchMap.At(pixel).Item?.Self!;

    /// <summary>Takes in what happened; it counts from the next frame on.</summary>
    internal static void Feed(InputEvent inputEvent) => PendingEvents.Enqueue(inputEvent);

    /// <summary>Ends the word that the input method has not finished, and gives it to who makes it count.</summary>
    internal static string FinishWord()
    {
        string word = UnfinishedWord;
        if (word.Length > 0)
            (finishedWord, UnfinishedWord, EditedPart) = (word, "", default);
        return word;
    }

    internal static void Read()
    {
        Edits.Clear();
        TouchPath.Clear();
        Wheel = default;
        ActiveTouches.RemoveAll(static t => t.Phase is TouchPhase.Ended or TouchPhase.Canceled);
        for (int i = 0; i < ActiveTouches.Count; i++)
            ActiveTouches[i] = ActiveTouches[i] with { Phase = TouchPhase.Stationary, Delta = Vector2.Zero };
        // What would undo a change of this same frame waits for the next: nobody must miss a quick tap.
        while (PendingEvents.TryPeek(out var inputEvent) && Apply(inputEvent))
            PendingEvents.Dequeue();
        int first = ActiveTouches.FindIndex(static t => t.Id == 0);
        if (first >= 0 && TouchPath.Count == 0)
            TouchPath.Add(ActiveTouches[first].Position);
        if (Touches.Length != ActiveTouches.Count)
            Touches = new Touch[ActiveTouches.Count];
        ActiveTouches.CopyTo(Touches);
    }

    internal static void Reset()
    {
        PendingEvents.Clear();
        ActiveTouches.Clear();
        TouchPath.Clear();
        Touches = [];
        Array.Clear(HeldKeys);
        Array.Clear(PressedFrames);
        Array.Clear(ReleasedFrames);
        Edits.Clear();
        UnfinishedWord = finishedWord = "";
        EditedPart = default;
        Mouse = Wheel = default;
    }

    static bool Apply(InputEvent inputEvent)
    {
        switch (inputEvent.Kind)
        {
            case InputKind.KeyDown:
                if (!Press(inputEvent.Key))
                    return false;
                // Outside of fields nobody types on, and some methods hand the word in only when the next one is entered.
                if (TextInput.Current != null)
                    finishedWord = "";
                AddEdit(inputEvent.Key);
                return true;
            case InputKind.KeyRepeat:
                AddEdit(inputEvent.Key);
                return true;
            case InputKind.KeyUp:
                return Release(inputEvent.Key);
            case InputKind.Text:
                (UnfinishedWord, EditedPart) = ("", default);
                // A long word comes in pieces.
                if (finishedWord.StartsWith(inputEvent.Text, StringComparison.Ordinal))
                    finishedWord = finishedWord[inputEvent.Text.Length..];
                else
                    AddText(inputEvent.Text);
                return true;
            case InputKind.Compose:
                UnfinishedWord = inputEvent.Text;
                int from = inputEvent.Start < 0 ? UnfinishedWord.Length : Math.Min(inputEvent.Start, UnfinishedWord.Length);
                EditedPart = (from, Math.Clamp(from + inputEvent.Length, from, UnfinishedWord.Length));
                if (UnfinishedWord.Length > 0)
                    finishedWord = "";
                return true;
            case InputKind.FinishWord:
                Edits.Add(new TextEdit(FinishWord(), Key.None));
                return true;
            case InputKind.Wheel:
                Wheel += inputEvent.Position;
                return true;
            default:
                return ApplyTouch(inputEvent);
        }
    }

    /// <summary>Keys belong to the input method until it is done. What it makes of one comes after that key, in the same frame.</summary>
    static void AddEdit(Key key)
    {
        if (UnfinishedWord.Length == 0)
            Edits.Add(new TextEdit("", key));
    }

    /// <summary>Old input methods write in a window of their own: only the word tells that the key before it ended one.</summary>
    static void AddText(string text)
    {
        if (Edits.Count > 0 && Edits[^1].Key is Key.Enter or Key.KeypadEnter)
            Edits.RemoveAt(Edits.Count - 1);
        Edits.Add(new TextEdit(text, Key.None));
    }

    static bool ApplyTouch(InputEvent inputEvent)
    {
        int index = ActiveTouches.FindIndex(t => t.Id == inputEvent.Touch);
        if (inputEvent.Kind != InputKind.Cancel && inputEvent.Touch == 0)
            Mouse = inputEvent.Position;
        if (inputEvent.Kind == InputKind.Press)
        {
            if (index >= 0)
                return ActiveTouches[index].Phase is not (TouchPhase.Ended or TouchPhase.Canceled);
            ActiveTouches.Add(new Touch(inputEvent.Touch, TouchPhase.Began, inputEvent.Position, Vector2.Zero));
            AddToPath(inputEvent);
            return inputEvent.Touch != 0 || Press(Key.MouseLeft);
        }
        if (index < 0 || ActiveTouches[index].Phase is TouchPhase.Ended or TouchPhase.Canceled)
            return true;
        var touch = ActiveTouches[index];
        if (inputEvent.Kind == InputKind.Move)
        {
            AddToPath(inputEvent);
            ActiveTouches[index] = touch with
            {
                Phase = touch.Phase == TouchPhase.Stationary ? TouchPhase.Moved : touch.Phase,
                Position = inputEvent.Position,
                Delta = touch.Phase == TouchPhase.Began
                    ? Vector2.Zero : touch.Delta + inputEvent.Position - touch.Position,
            };
            return true;
        }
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
        return inputEvent.Touch != 0 || Release(Key.MouseLeft);
    }

    static void AddToPath(InputEvent inputEvent)
    {
        if (inputEvent.Touch == 0)
            TouchPath.Add(inputEvent.Position);
    }

    static bool Press(Key key)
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

    static bool Release(Key key)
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
