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
    const int RoomForLine = 8;

    static readonly Dictionary<int, Key> Keys = MakeKeys();
    static bool typing;
    static bool exposed;

    /// <summary>The part of the window that shows the game.</summary>
    internal static Rectangle Picture { get; set; }

    /// <summary>Whether the system lost the window's picture since the last call, as when another window lay over it.</summary>
    internal static bool TakeExposed()
    {
        bool taken = exposed;
        exposed = false;
        return taken;
    }

    internal static void Begin()
    {
        Sdl.AddEventWatch(&OnEvent, 0);
        Sdl.StopTextInput();
    }

    internal static void End() => Sdl.RemoveEventWatch(&OnEvent, 0);

    /// <summary>The system's input method is on only while the player is in a field; its list opens below the word.</summary>
    internal static void FollowField()
    {
        var field = TextInput.Current;
        if (typing != (field != null))
        {
            typing = !typing;
            if (typing)
                Sdl.StartTextInput();
            else
                Sdl.StopTextInput();
        }
        if (field != null && field.Label != null)
        {
            var place = TouchMap.PixelOf(field.Label);
            var (from, to) = field.Label.Quads.Composed;
            float scale = (float)Picture.Width / Screen.Width;
            int height = field.Label.FontSize;
            Sdl.SetTextInputRect(new Sdl.Area(
                Picture.X + (int)((place.X + from) * scale),
                Picture.Y + (int)((Screen.Height - place.Y - height / 2f) * scale),
                (int)((to - from) * scale),
                (int)((height + RoomForLine) * scale)));
        }
    }

    /// <summary>Presses or releases the mouse at a pixel of the screen, as the system would report it.</summary>
    internal static void SendButton(Vector2 pixel, bool down) =>
        Send(down ? Sdl.MouseButtonDown : Sdl.MouseButtonUp, LeftButton, pixel);

    internal static void SendMove(Vector2 pixel) => Send(Sdl.MouseMotion, 0, pixel);

    /// <summary>Turns the mouse wheel by that many notches, up when above 0.</summary>
    internal static void SendWheel(float notches)
    {
        var happened = new Sdl.Event { Type = Sdl.MouseWheel, WheelY = notches };
        _ = Sdl.PushEvent(ref happened);
    }

    /// <summary>Types a text, as the system's input method would report it: piece by piece.</summary>
    internal static void SendText(string text)
    {
        foreach (var sign in text.EnumerateRunes())
        {
            var happened = new Sdl.Event { Type = Sdl.TextInput };
            sign.EncodeToUtf8(new Span<byte>(happened.Text, Sdl.TextLength - 1));
            _ = Sdl.PushEvent(ref happened);
        }
    }

    static void Send(uint type, byte button, Vector2 pixel)
    {
        float scale = (float)Picture.Width / Screen.Width;
        var happened = new Sdl.Event
        {
            Type = type,
            MouseButton = button,
            X = Picture.X + (int)(pixel.X * scale),
            Y = Picture.Y + (int)((Screen.Height - pixel.Y) * scale),
        };
        _ = Sdl.PushEvent(ref happened);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int OnEvent(nint data, Sdl.Event* happened)
    {
        switch (happened->Type)
        {
            case Sdl.MouseMotion:
                Input.Feed(new InputEvent(InputKind.Move, Position: Pixel(happened->X, happened->Y)));
                break;
            case Sdl.MouseButtonDown when happened->MouseButton == LeftButton:
                if (Picture.Contains(happened->X, happened->Y))
                    Input.Feed(new InputEvent(InputKind.Press, Position: Pixel(happened->X, happened->Y)));
                break;
            case Sdl.MouseButtonUp when happened->MouseButton == LeftButton:
                Input.Feed(new InputEvent(InputKind.Release, Position: Pixel(happened->X, happened->Y)));
                break;
            case Sdl.MouseButtonDown when happened->MouseButton == RightButton:
                Input.Feed(new InputEvent(InputKind.KeyDown, Key: Key.MouseRight));
                break;
            case Sdl.MouseButtonUp when happened->MouseButton == RightButton:
                Input.Feed(new InputEvent(InputKind.KeyUp, Key: Key.MouseRight));
                break;
            case Sdl.MouseWheel:
                Input.Feed(new InputEvent(InputKind.Wheel, Position: new Vector2(happened->WheelX, happened->WheelY)));
                break;
            case Sdl.KeyDown or Sdl.KeyUp when FindKey(happened->KeySign, happened->Scancode) is var key and not Key.None:
                var kind = happened->Type == Sdl.KeyUp ? InputKind.KeyUp
                    : happened->KeyRepeat != 0 ? InputKind.KeyRepeat : InputKind.KeyDown;
                Input.Feed(new InputEvent(kind, Key: key));
                break;
            case Sdl.TextInput:
                Input.Feed(new InputEvent(InputKind.Text, Text: Marshal.PtrToStringUTF8((nint)happened->Text) ?? ""));
                break;
            case Sdl.TextEditing:
                Compose((nint)happened->Text, happened->Start, happened->Length);
                break;
            case Sdl.LongTextEditing:
                Compose(happened->LongText, happened->LongStart, happened->LongLength);
                Sdl.Free(happened->LongText);
                break;
            case Sdl.WindowEvent when happened->WindowChange == Sdl.FocusLost:
                Input.Feed(new InputEvent(InputKind.Cancel));
                Input.Feed(new InputEvent(InputKind.FinishWord));
                break;
            case Sdl.WindowEvent when happened->WindowChange == Sdl.FocusGained && !typing:
                // Windows turns the input method off only for a window that has the focus, and at the start none has it.
                Sdl.StopTextInput();
                break;
            case Sdl.WindowEvent when happened->WindowChange == Sdl.Exposed:
                exposed = true;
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
            int end = PlaceOf(word, start + Math.Max(length, 0));
            start = PlaceOf(word, start);
            length = end - start;
        }
        Input.Feed(new InputEvent(InputKind.Compose, Text: word, Start: start, Length: length));
    }

    /// <summary>On Linux a rare kanji such as 𠮷 is one letter to the library, elsewhere two, as in our texts.</summary>
    static int PlaceOf(string word, int letters)
    {
        int at = 0;
        for (; letters > 0 && at < word.Length; letters--)
            at += char.IsSurrogatePair(word, at) ? 2 : 1;
        return at;
    }

    static Vector2 Pixel(int x, int y)
    {
        float scale = (float)Screen.Width / Math.Max(Picture.Width, 1);
        return new Vector2((x + 0.5f - Picture.X) * scale, Screen.Height - (y + 0.5f - Picture.Y) * scale);
    }

    /// <summary>Letters are where the player's keyboard has them; one without Latin letters has them in their usual places.</summary>
    static Key FindKey(int sign, int place) =>
        sign is >= 'a' and <= 'z' ? Key.A + (sign - 'a') : Keys.GetValueOrDefault(place);

    /// <summary>The library numbers places as USB keyboards do.</summary>
    static Dictionary<int, Key> MakeKeys()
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
        AddRun(keys, 4, Key.A, 26);
        AddRun(keys, 30, Key.Digit1, 9);
        AddRun(keys, 58, Key.F1, 12);
        AddRun(keys, 89, Key.Keypad1, 9);
        return keys;
    }

    static void AddRun(Dictionary<int, Key> keys, int code, Key first, int count)
    {
        for (int i = 0; i < count; i++)
            keys[code + i] = first + i;
    }
}
