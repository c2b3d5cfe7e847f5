using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Rectangle = Microsoft.Xna.Framework.Rectangle;

namespace Platform;

/// <summary>Hands what happens in the window to <see cref="Input"/>.</summary>
static unsafe class WindowInput
{
    const int LeftButton = 1;
    const int RightButton = 3;

    /// <summary>Units below the letters that the list of an input method leaves to the line under the word.</summary>
    const int UnderlineHeight = 8;

    static readonly Dictionary<int, Key> Keys = CreateKeyMap();
    static bool isTextInputActive;
    static bool wasExposed;

    /// <summary>The part of the window that shows the game.</summary>
    internal static Rectangle GameArea { get; set; }

    /// <summary>Whether the system lost the window's picture since the last call, as when another window lay over it.</summary>
    internal static bool ConsumeExposed()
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

    /// <summary>The system's input method is on only while the player is in a field; its list opens below the word.</summary>
    internal static void UpdateTextInput()
    {
        var field = TextInput.Current;
        if (isTextInputActive != (field != null))
        {
            isTextInputActive = !isTextInputActive;
            if (isTextInputActive)
                Sdl.StartTextInput();
            else
                Sdl.StopTextInput();
        }
        if (field != null && field.Label != null)
        {
            var position = TouchMap.GetPixel(field.Label);
            var (from, to) = field.Label.Quads.Composed;
            float scale = (float)GameArea.Width / Screen.Width;
            int height = field.Label.FontSize;
            Sdl.SetTextInputRect(new Sdl.Area(
                GameArea.X + (int)((position.X + from) * scale),
                GameArea.Y + (int)((Screen.Height - position.Y - height / 2f) * scale),
                (int)((to - from) * scale),
                (int)((height + UnderlineHeight) * scale)));
        }
    }

    /// <summary>Presses or releases the mouse at a pixel of the screen, as the system would report it.</summary>
    internal static void SendButton(Vector2 pixel, bool down) =>
        Send(down ? Sdl.MouseButtonDown : Sdl.MouseButtonUp, LeftButton, pixel);

    internal static void SendMove(Vector2 pixel) => Send(Sdl.MouseMotion, 0, pixel);

    /// <summary>Turns the mouse wheel by that many notches, up when above 0.</summary>
    internal static void SendWheel(float notches)
    {
        var sdlEvent = new Sdl.Event { Type = Sdl.MouseWheel, WheelY = notches };
        _ = Sdl.PushEvent(ref sdlEvent);
    }

    /// <summary>Types a text, as the system's input method would report it: piece by piece.</summary>
    internal static void SendText(string text)
    {
        foreach (var character in text.EnumerateRunes())
        {
            var sdlEvent = new Sdl.Event { Type = Sdl.TextInput };
            character.EncodeToUtf8(new Span<byte>(sdlEvent.Text, Sdl.TextLength - 1));
            _ = Sdl.PushEvent(ref sdlEvent);
        }
    }

    static void Send(uint type, byte button, Vector2 pixel)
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
                Input.Feed(new InputEvent(InputKind.Move, Position: ToScreen(sdlEvent->X, sdlEvent->Y)));
                break;
            case Sdl.MouseButtonDown when sdlEvent->MouseButton == LeftButton:
                if (GameArea.Contains(sdlEvent->X, sdlEvent->Y))
                    Input.Feed(new InputEvent(InputKind.Press, Position: ToScreen(sdlEvent->X, sdlEvent->Y)));
                break;
            case Sdl.MouseButtonUp when sdlEvent->MouseButton == LeftButton:
                Input.Feed(new InputEvent(InputKind.Release, Position: ToScreen(sdlEvent->X, sdlEvent->Y)));
                break;
            case Sdl.MouseButtonDown when sdlEvent->MouseButton == RightButton:
                Input.Feed(new InputEvent(InputKind.KeyDown, Key: Key.MouseRight));
                break;
            case Sdl.MouseButtonUp when sdlEvent->MouseButton == RightButton:
                Input.Feed(new InputEvent(InputKind.KeyUp, Key: Key.MouseRight));
                break;
            case Sdl.MouseWheel:
                Input.Feed(new InputEvent(InputKind.Wheel, Position: new Vector2(sdlEvent->WheelX, sdlEvent->WheelY)));
                break;
            case Sdl.KeyDown or Sdl.KeyUp when FindKey(sdlEvent->KeyCode, sdlEvent->Scancode) is var key and not Key.None:
                var kind = sdlEvent->Type == Sdl.KeyUp ? InputKind.KeyUp
                    : sdlEvent->KeyRepeat != 0 ? InputKind.KeyRepeat : InputKind.KeyDown;
                Input.Feed(new InputEvent(kind, Key: key));
                break;
            case Sdl.TextInput:
                Input.Feed(new InputEvent(InputKind.Text, Text: Marshal.PtrToStringUTF8((nint)sdlEvent->Text) ?? ""));
                break;
            case Sdl.TextEditing:
                Compose((nint)sdlEvent->Text, sdlEvent->Start, sdlEvent->Length);
                break;
            case Sdl.LongTextEditing:
                Compose(sdlEvent->LongText, sdlEvent->LongStart, sdlEvent->LongLength);
                Sdl.Free(sdlEvent->LongText);
                break;
            case Sdl.WindowEvent when sdlEvent->WindowEventId == Sdl.FocusLost:
                Input.Feed(new InputEvent(InputKind.Cancel));
                Input.Feed(new InputEvent(InputKind.FinishWord));
                break;
            case Sdl.WindowEvent when sdlEvent->WindowEventId == Sdl.FocusGained && !isTextInputActive:
                // Windows turns the input method off only for a window that has the focus, and at the start none has it.
                Sdl.StopTextInput();
                break;
            case Sdl.WindowEvent when sdlEvent->WindowEventId == Sdl.Exposed:
                wasExposed = true;
                break;
            default:
                break;
        }
        return 0;
    }

    static void Compose(nint text, int start, int length)
    {
        string word = Marshal.PtrToStringUTF8(text) ?? "";
        if (OperatingSystem.IsLinux() && start >= 0)
        {
            int end = GetIndex(word, start + Math.Max(length, 0));
            start = GetIndex(word, start);
            length = end - start;
        }
        Input.Feed(new InputEvent(InputKind.Compose, Text: word, Start: start, Length: length));
    }

    /// <summary>On Linux a rare kanji such as 𠮷 is one letter to the library, elsewhere two, as in our texts.</summary>
    static int GetIndex(string word, int characters)
    {
        int index = 0;
        for (; characters > 0 && index < word.Length; characters--)
            index += char.IsSurrogatePair(word, index) ? 2 : 1;
        return index;
    }

    static Vector2 ToScreen(int x, int y)
    {
        float scale = (float)Screen.Width / Math.Max(GameArea.Width, 1);
        return new Vector2((x + 0.5f - GameArea.X) * scale, Screen.Height - (y + 0.5f - GameArea.Y) * scale);
    }

    /// <summary>Letters are where the player's keyboard has them; one without Latin letters has them in their usual places.</summary>
    static Key FindKey(int keyCode, int scancode) =>
        keyCode is >= 'a' and <= 'z' ? Key.A + (keyCode - 'a') : Keys.GetValueOrDefault(scancode);

    /// <summary>The library numbers places as USB keyboards do.</summary>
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
            [88] = Key.KeypadEnter,
            [98] = Key.Keypad0,
            [101] = Key.Menu,
            [224] = Key.LeftControl,
            [225] = Key.LeftShift,
            [226] = Key.LeftAlt,
            [228] = Key.RightControl,
            [229] = Key.RightShift,
            [230] = Key.RightAlt,
            [39] = Key.Digit0,
        };
        if (OperatingSystem.IsMacOS())
        {
            // There the command keys do what the control keys do elsewhere, such as pasting.
            (keys[227], keys[231]) = (Key.LeftControl, Key.RightControl);
        }
        AddRange(keys, 4, Key.A, 26);
        AddRange(keys, 30, Key.Digit1, 9);
        AddRange(keys, 58, Key.F1, 12);
        AddRange(keys, 89, Key.Keypad1, 9);
        return keys;
    }

    static void AddRange(Dictionary<int, Key> keys, int scancode, Key first, int count)
    {
        for (int i = 0; i < count; i++)
            keys[scancode + i] = first + i;
    }
}
