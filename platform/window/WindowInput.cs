using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Rectangle = Microsoft.Xna.Framework.Rectangle;

namespace Platform;

/// <summary>Passes the window's events to <see cref="Input"/>.</summary>
static unsafe class WindowInput
{
    const int LeftButton = 1;
    const int RightButton = 3;

    /// <summary>Space for the underline of the text being composed, in units.</summary>
    const int UnderlineHeight = 8;

    static readonly Dictionary<int, Key> Keys = CreateKeyMap();
    static bool isTextInputActive;
    static bool wasExposed;

    /// <summary>The area of the window that shows the game.</summary>
    internal static Rectangle GameArea { get; set; }

    /// <summary>
    /// Returns whether the window may have lost its content since the last call, for example because another window
    /// covered it.
    /// </summary>
    internal static bool ConsumeExposedEvent()
    {
        bool result = wasExposed;
        wasExposed = false;
        return result;
    }

    internal static void Begin()
    {
        Sdl.AddEventWatch(&OnEvent, 0);
        Sdl.StopTextInput();
    }

    internal static void End() => Sdl.RemoveEventWatch(&OnEvent, 0);

    /// <summary>
    /// Turns on the input method only while a text field has focus, and shows the suggestions below the text.
    /// </summary>
    internal static void UpdateTextInput()
    {
        var field = TextInput.Current;
        bool isTyping = field != null;
        if (isTextInputActive != isTyping)
        {
            isTextInputActive = isTyping;
            if (isTyping)
                Sdl.StartTextInput();
            else
                Sdl.StopTextInput();
        }

        if (field != null && field.Label != null)
            PlaceSuggestions(field.Label);
    }

    static void PlaceSuggestions(Label label)
    {
        var position = TouchMap.GetScreenPosition(label);
        var (from, to) = label.Quads.CompositionSpan;
        float scale = (float)GameArea.Width / Screen.Width;
        int height = label.FontSize;

        Sdl.SetTextInputRect(new Sdl.Area(
            GameArea.X + (int)((position.X + from) * scale),
            GameArea.Y + (int)((Screen.Height - position.Y - height / 2f) * scale),
            (int)((to - from) * scale),
            (int)((height + UnderlineHeight) * scale)));
    }

    /// <summary>Simulates pressing or releasing the mouse button at a pixel of the screen.</summary>
    internal static void SendButton(Vector2 pixel, bool isDown) =>
        SendMouseEvent(isDown ? Sdl.MouseButtonDown : Sdl.MouseButtonUp, LeftButton, pixel);

    internal static void SendMove(Vector2 pixel) => SendMouseEvent(Sdl.MouseMotion, button: 0, pixel);

    /// <summary>Simulates turning the mouse wheel. Positive numbers scroll up.</summary>
    internal static void SendWheel(float notches)
    {
        var sdlEvent = new Sdl.Event { Type = Sdl.MouseWheel, WheelY = notches };
        _ = Sdl.PushEvent(ref sdlEvent);
    }

    /// <summary>Simulates typing, one character at a time.</summary>
    internal static void SendText(string text)
    {
        foreach (var character in text.EnumerateRunes())
        {
            var sdlEvent = new Sdl.Event { Type = Sdl.TextInput };
            character.EncodeToUtf8(new Span<byte>(sdlEvent.Text, Sdl.TextLength - 1));
            _ = Sdl.PushEvent(ref sdlEvent);
        }
    }

    /// <summary>Simulates closing the window.</summary>
    internal static void SendClose()
    {
        var sdlEvent = new Sdl.Event { Type = Sdl.Quit };
        _ = Sdl.PushEvent(ref sdlEvent);
    }

    static void SendMouseEvent(uint type, byte button, Vector2 pixel)
    {
        float scale = (float)GameArea.Width / Screen.Width;
        var sdlEvent = new Sdl.Event
        {
            Type = type,
            MouseButton = button,
            X = GameArea.X + (int)(pixel.X * scale),
            Y = GameArea.Y + (int)((Screen.Height - pixel.Y) * scale),
        };
        _ = Sdl.PushEvent(ref sdlEvent);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int OnEvent(nint data, Sdl.Event* sdlEvent)
    {
        switch (sdlEvent->Type)
        {
            case Sdl.MouseMotion:
                Input.Enqueue(new InputEvent(InputKind.Move, Position: ToScreen(sdlEvent->X, sdlEvent->Y)));
                break;

            case Sdl.MouseButtonDown when sdlEvent->MouseButton == LeftButton:
                if (GameArea.Contains(sdlEvent->X, sdlEvent->Y))
                    Input.Enqueue(new InputEvent(InputKind.Press, Position: ToScreen(sdlEvent->X, sdlEvent->Y)));
                break;
            case Sdl.MouseButtonUp when sdlEvent->MouseButton == LeftButton:
                Input.Enqueue(new InputEvent(InputKind.Release, Position: ToScreen(sdlEvent->X, sdlEvent->Y)));
                break;

            case Sdl.MouseButtonDown when sdlEvent->MouseButton == RightButton:
                Input.Enqueue(new InputEvent(InputKind.KeyDown, Key: Key.MouseRight));
                break;
            case Sdl.MouseButtonUp when sdlEvent->MouseButton == RightButton:
                Input.Enqueue(new InputEvent(InputKind.KeyUp, Key: Key.MouseRight));
                break;

            case Sdl.MouseWheel:
                Input.Enqueue(new InputEvent(InputKind.Wheel, Position: new Vector2(sdlEvent->WheelX, sdlEvent->WheelY)));
                break;

            case Sdl.KeyDown or Sdl.KeyUp when FindKey(sdlEvent->KeyCode, sdlEvent->Scancode) is var key and not Key.None:
                Input.Enqueue(new InputEvent(GetKeyEventKind(sdlEvent), Key: key));
                break;

            case Sdl.TextInput:
                Input.Enqueue(new InputEvent(InputKind.Text, Text: Marshal.PtrToStringUTF8((nint)sdlEvent->Text) ?? ""));
                break;
            case Sdl.TextEditing:
                SetComposition((nint)sdlEvent->Text, sdlEvent->Start, sdlEvent->Length);
                break;
            case Sdl.LongTextEditing:
                SetComposition(sdlEvent->LongText, sdlEvent->LongStart, sdlEvent->LongLength);
                Sdl.Free(sdlEvent->LongText);
                break;

            case Sdl.WindowEvent when sdlEvent->WindowEventId == Sdl.WindowFocusLost:
                Input.Enqueue(new InputEvent(InputKind.Cancel));
                Input.Enqueue(new InputEvent(InputKind.Commit));
                break;

            case Sdl.WindowEvent when sdlEvent->WindowEventId == Sdl.WindowFocusGained && !isTextInputActive:
                // On Windows, turning off the input method has no effect until the window has focus, so do it again.
                Sdl.StopTextInput();
                break;
            case Sdl.WindowEvent when sdlEvent->WindowEventId == Sdl.WindowExposed:
                wasExposed = true;
                break;
            default:
                break;
        }

        return 0;
    }

    static InputKind GetKeyEventKind(Sdl.Event* sdlEvent)
    {
        if (sdlEvent->Type == Sdl.KeyUp)
            return InputKind.KeyUp;
        return sdlEvent->KeyRepeat != 0 ? InputKind.KeyRepeat : InputKind.KeyDown;
    }

    static void SetComposition(nint text, int start, int length)
    {
        string word = Marshal.PtrToStringUTF8(text) ?? "";

        // On Linux, SDL counts code points. On other systems, it counts UTF-16 code units, as C# strings do.
        bool countsCodePoints = OperatingSystem.IsLinux();
        if (countsCodePoints && start >= 0)
        {
            int end = GetStringIndex(word, start + Math.Max(length, 0));
            start = GetStringIndex(word, start);
            length = end - start;
        }

        Input.Enqueue(new InputEvent(InputKind.Compose, Text: word, Start: start, Length: length));
    }

    /// <summary>
    /// Converts a number of code points to a string index. A rare kanji such as 𠮷 is a single code point, but it takes
    /// up two characters in a string.
    /// </summary>
    static int GetStringIndex(string text, int codePoints)
    {
        int index = 0;
        for (; codePoints > 0 && index < text.Length; codePoints--)
            index += char.IsSurrogatePair(text, index) ? 2 : 1;
        return index;
    }

    static Vector2 ToScreen(int x, int y)
    {
        float scale = (float)Screen.Width / Math.Max(GameArea.Width, 1);
        return new Vector2((x + 0.5f - GameArea.X) * scale, Screen.Height - (y + 0.5f - GameArea.Y) * scale);
    }

    /// <summary>
    /// Finds letters by the player's keyboard layout, and all other keys by their position. If the layout has no Latin
    /// letters, uses the letters' positions on a US keyboard.
    /// </summary>
    static Key FindKey(int keyCode, int scancode) =>
        keyCode is >= 'a' and <= 'z' ? Key.A + (keyCode - 'a') : Keys.GetValueOrDefault(scancode);

    /// <summary>Maps USB scancodes to keys.</summary>
    static Dictionary<int, Key> CreateKeyMap()
    {
        var keys = new Dictionary<int, Key>
        {
            [40] = Key.Enter,
            [41] = Key.Escape,
            [42] = Key.Backspace,
            [43] = Key.Tab,
            [44] = Key.Space,

            [74] = Key.Home,
            [75] = Key.PageUp,
            [76] = Key.Delete,
            [77] = Key.End,
            [78] = Key.PageDown,
            [79] = Key.Right,
            [80] = Key.Left,
            [81] = Key.Down,
            [82] = Key.Up,
            [101] = Key.Menu,

            // The 0 comes after the 9 on the keyboard, so it isn't part of the ranges below.
            [39] = Key.Digit0,
            [98] = Key.Keypad0,
            [88] = Key.KeypadEnter,

            [224] = Key.LeftControl,
            [225] = Key.LeftShift,
            [226] = Key.LeftAlt,
            [228] = Key.RightControl,
            [229] = Key.RightShift,
            [230] = Key.RightAlt,
        };

        if (OperatingSystem.IsMacOS())
        {
            // Treat the Command keys as Control, because Mac shortcuts such as pasting use them.
            keys[227] = Key.LeftControl;
            keys[231] = Key.RightControl;
        }

        AddRange(keys, scancode: 4, first: Key.A, count: 26);
        AddRange(keys, scancode: 30, first: Key.Digit1, count: 9);
        AddRange(keys, scancode: 58, first: Key.F1, count: 12);
        AddRange(keys, scancode: 89, first: Key.Keypad1, count: 9);

        return keys;
    }

    static void AddRange(Dictionary<int, Key> keys, int scancode, Key first, int count)
    {
        for (int i = 0; i < count; i++)
            keys[scancode + i] = first + i;
    }
}
