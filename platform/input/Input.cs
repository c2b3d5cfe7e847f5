using System.Numerics;
using System.Runtime.InteropServices;

namespace Platform;

/// <summary>What the player does with fingers, mouse and keys in this frame.</summary>
public static class Input
{
    const int Keys = (int)Key.F12 + 1;

    static readonly Queue<InputEvent> Waiting = new();
    static readonly List<Touch> Current = [];
    static readonly List<Vector2> Passed = [];
    static readonly int[] WentDown = new int[Keys];
    static readonly int[] WentUp = new int[Keys];
    static readonly bool[] IsHeld = new bool[Keys];

    /// <summary>An unfinished word that has counted, until the player types on. Some input methods still hand it in.</summary>
    static string counted = "";

    /// <summary>All touches, in the order in which they began. An ended one is listed for one more frame.</summary>
    public static Touch[] Touches { get; private set; } = [];

    /// <summary>All places that touch 0 has reached since the last frame, where it is now as the last; none without a touch.</summary>
    public static ReadOnlySpan<Vector2> Way => CollectionsMarshal.AsSpan(Passed);

    /// <summary>Touch 0 is the second of a double tap: it was meant for what the first one clicked, not for what came of that.</summary>
    public static bool IsSecondTap => WidgetEvents.IsSecond;

    /// <summary>The pointer, in pixels from the lower left.</summary>
    public static Vector2 Mouse { get; private set; }

    /// <summary>Notches that the mouse wheel was turned in this frame, to the right and up.</summary>
    internal static Vector2 Wheel { get; private set; }

    /// <summary>What was typed in this frame.</summary>
    internal static List<TextEdit> Typed { get; } = [];

    /// <summary>Text that the system's input method has not finished yet.</summary>
    internal static string Composing { get; private set; } = "";

    /// <summary>The part of it that the keys change now; empty where they only add and take away.</summary>
    internal static (int From, int To) ComposedPart { get; private set; }

    public static bool Held(Key key) => IsHeld[(int)key];

    /// <summary>Pressed in this frame.</summary>
    public static bool Down(Key key) => WentDown[(int)key] == Clock.Frame;

    /// <summary>Released in this frame.</summary>
    public static bool Up(Key key) => WentUp[(int)key] == Clock.Frame;

    /// <summary>The object of the topmost collider at a pixel, or null.</summary>
    public static SceneObject Pick(Vector2 pixel) => TouchMap.At(pixel).Item?.Self!;

    /// <summary>Takes in what happened; it counts from the next frame on.</summary>
    internal static void Feed(InputEvent happened) => Waiting.Enqueue(happened);

    /// <summary>Ends the word that the input method has not finished, and gives it to who makes it count.</summary>
    internal static string FinishWord()
    {
        string word = Composing;
        if (word.Length > 0)
            (counted, Composing, ComposedPart) = (word, "", default);
        return word;
    }

    internal static void Read()
    {
        Typed.Clear();
        Passed.Clear();
        Wheel = default;
        Current.RemoveAll(static t => t.Phase is TouchPhase.Ended or TouchPhase.Cancelled);
        for (int i = 0; i < Current.Count; i++)
            Current[i] = Current[i] with { Phase = TouchPhase.Stationary, Delta = Vector2.Zero };
        // What would undo a change of this same frame waits for the next: nobody must miss a quick tap.
        while (Waiting.TryPeek(out var happened) && Apply(happened))
            Waiting.Dequeue();
        int first = Current.FindIndex(static t => t.Id == 0);
        if (first >= 0 && Passed.Count == 0)
            Passed.Add(Current[first].Position);
        if (Touches.Length != Current.Count)
            Touches = new Touch[Current.Count];
        Current.CopyTo(Touches);
    }

    internal static void Reset()
    {
        Waiting.Clear();
        Current.Clear();
        Passed.Clear();
        Touches = [];
        Array.Clear(IsHeld);
        Array.Clear(WentDown);
        Array.Clear(WentUp);
        Typed.Clear();
        Composing = counted = "";
        ComposedPart = default;
        Mouse = Wheel = default;
    }

    static bool Apply(InputEvent happened)
    {
        switch (happened.Kind)
        {
            case InputKind.KeyDown:
                if (!Press(happened.Key))
                    return false;
                // Outside of fields nobody types on, and some methods hand the word in only when the next one is entered.
                if (TextInput.Current != null)
                    counted = "";
                AddEdit(happened.Key);
                return true;
            case InputKind.KeyRepeat:
                AddEdit(happened.Key);
                return true;
            case InputKind.KeyUp:
                return Release(happened.Key);
            case InputKind.Text:
                (Composing, ComposedPart) = ("", default);
                // A long word comes in pieces.
                if (counted.StartsWith(happened.Text, StringComparison.Ordinal))
                    counted = counted[happened.Text.Length..];
                else
                    AddText(happened.Text);
                return true;
            case InputKind.Compose:
                Composing = happened.Text;
                int from = happened.Start < 0 ? Composing.Length : Math.Min(happened.Start, Composing.Length);
                ComposedPart = (from, Math.Clamp(from + happened.Length, from, Composing.Length));
                if (Composing.Length > 0)
                    counted = "";
                return true;
            case InputKind.FinishWord:
                Typed.Add(new TextEdit(FinishWord(), Key.None));
                return true;
            case InputKind.Wheel:
                Wheel += happened.Position;
                return true;
            default:
                return ApplyTouch(happened);
        }
    }

    /// <summary>Keys belong to the input method until it is done. What it makes of one comes after that key, in the same frame.</summary>
    static void AddEdit(Key key)
    {
        if (Composing.Length == 0)
            Typed.Add(new TextEdit("", key));
    }

    /// <summary>Old input methods write in a window of their own: only the word tells that the key before it ended one.</summary>
    static void AddText(string text)
    {
        if (Typed.Count > 0 && Typed[^1].Key is Key.Enter or Key.KeypadEnter)
            Typed.RemoveAt(Typed.Count - 1);
        Typed.Add(new TextEdit(text, Key.None));
    }

    static bool ApplyTouch(InputEvent happened)
    {
        int at = Current.FindIndex(t => t.Id == happened.Touch);
        if (happened.Kind != InputKind.Cancel && happened.Touch == 0)
            Mouse = happened.Position;
        if (happened.Kind == InputKind.Press)
        {
            if (at >= 0)
                return Current[at].Phase is not (TouchPhase.Ended or TouchPhase.Cancelled);
            Current.Add(new Touch(happened.Touch, TouchPhase.Began, happened.Position, Vector2.Zero));
            Pass(happened);
            return happened.Touch != 0 || Press(Key.MouseLeft);
        }
        if (at < 0 || Current[at].Phase is TouchPhase.Ended or TouchPhase.Cancelled)
            return true;
        var touch = Current[at];
        if (happened.Kind == InputKind.Move)
        {
            Pass(happened);
            Current[at] = touch with
            {
                Phase = touch.Phase == TouchPhase.Stationary ? TouchPhase.Moved : touch.Phase,
                Position = happened.Position,
                Delta = touch.Phase == TouchPhase.Began
                    ? Vector2.Zero : touch.Delta + happened.Position - touch.Position,
            };
            return true;
        }
        if (touch.Phase == TouchPhase.Began)
            return false;
        bool cancelled = happened.Kind == InputKind.Cancel;
        if (!cancelled)
            Pass(happened);
        var end = cancelled ? touch.Position : happened.Position;
        Current[at] = touch with
        {
            Phase = cancelled ? TouchPhase.Cancelled : TouchPhase.Ended,
            Position = end,
            Delta = touch.Delta + end - touch.Position,
        };
        return happened.Touch != 0 || Release(Key.MouseLeft);
    }

    static void Pass(InputEvent happened)
    {
        if (happened.Touch == 0)
            Passed.Add(happened.Position);
    }

    static bool Press(Key key)
    {
        if (Up(key))
            return false;
        if (!IsHeld[(int)key])
        {
            IsHeld[(int)key] = true;
            WentDown[(int)key] = Clock.Frame;
        }
        return true;
    }

    static bool Release(Key key)
    {
        if (Down(key))
            return false;
        if (IsHeld[(int)key])
        {
            IsHeld[(int)key] = false;
            WentUp[(int)key] = Clock.Frame;
        }
        return true;
    }
}
