using System.Reflection;
using System.Runtime.InteropServices;

namespace Platform;

/// <summary>
/// SDL functions that MonoGame doesn't expose, for example for the clipboard, input methods and individual input
/// events. MonoGame only reports the current state of the mouse, which misses quick taps between two frames.
/// </summary>
static unsafe partial class Sdl
{
    internal const uint Quit = 0x100;
    internal const uint WindowEvent = 0x200;
    internal const uint KeyDown = 0x300;
    internal const uint KeyUp = 0x301;
    internal const uint TextEditing = 0x302;
    internal const uint TextInput = 0x303;
    internal const uint LongTextEditing = 0x305;
    internal const uint MouseMotion = 0x400;
    internal const uint MouseButtonDown = 0x401;
    internal const uint MouseButtonUp = 0x402;
    internal const uint MouseWheel = 0x403;
    internal const byte WindowExposed = 3;
    internal const byte WindowFocusGained = 12;
    internal const byte WindowFocusLost = 13;

    /// <summary>Maximum length of the text in an event, in bytes including the null terminator.</summary>
    internal const int TextLength = 32;

    /// <summary>SDL's id for acceleration sensors.</summary>
    internal const int Accelerometer = 1;

    const string Library = "SDL2";
    const uint VideoSubsystem = 0x20;
    const uint Minimized = 0x40;
    const int AllowHighDpi = 0x2000;

    static Sdl() => NativeLibrary.SetDllImportResolver(typeof(Sdl).Assembly, ResolveLibrary);

    /// <summary>Configures SDL. Call this before creating a window. Returns false if there is no display.</summary>
    internal static bool TryConfigure()
    {
        SetHints();
        EnableHighDpi();
        if (OperatingSystem.IsLinux() && !TryChooseLinuxDisplay())
            return false;
        return CanUseDisplay();
    }

    /// <summary>Opens and closes the display to check whether it works.</summary>
    static bool CanUseDisplay()
    {
        bool isOpen = InitSubSystem(VideoSubsystem) == 0;
        if (isOpen)
            QuitSubSystem(VideoSubsystem);
        return isOpen;
    }

    static void SetHints()
    {
        // Without this, Windows hides the input method's suggestions.
        _ = SetHint("SDL_IME_SHOW_UI", "1");
        // Without this, unfinished text arrives in parts of ten kana, and only the last part would be shown.
        _ = SetHint("SDL_IME_SUPPORT_EXTENDED_TEXT", "1");
        // Without this, Windows scales up the image, which makes it blurry on most laptops.
        _ = SetHint("SDL_WINDOWS_DPI_AWARENESS", "permonitorv2");
        // Without this, the click that activates the window does nothing else. On a Mac, players expect that.
        if (!OperatingSystem.IsMacOS())
            _ = SetHint("SDL_MOUSE_FOCUS_CLICKTHROUGH", "1");
    }

    /// <summary>Returns false if Linux has neither a Wayland nor an X11 display.</summary>
    static bool TryChooseLinuxDisplay()
    {
        bool hasWayland = !string.IsNullOrEmpty(Environment.GetEnvironmentVariable("WAYLAND_DISPLAY"));
        bool hasX11 = !string.IsNullOrEmpty(Environment.GetEnvironmentVariable("DISPLAY"));
        // Keeps SDL from logging errors about a missing Wayland display.
        if (hasX11 && !hasWayland)
            _ = SetHint("SDL_VIDEODRIVER", "x11");
        return hasWayland || hasX11;
    }

    internal static string Clipboard
    {
        get
        {
            nint text = GetClipboardText();
            string copy = Marshal.PtrToStringUTF8(text) ?? "";
            Free(text);
            return copy;
        }
        set => _ = SetClipboardText(value);
    }

    internal static bool IsMinimized(nint window) => (GetWindowFlags(window) & Minimized) != 0;

    /// <summary>
    /// Returns the part of the window's display that isn't covered by a taskbar, or null if the system doesn't report
    /// it.
    /// </summary>
    internal static Area? GetUsableArea(nint window) =>
        GetDisplayUsableBounds(GetWindowDisplayIndex(window), out var area) == 0 && area.Width > 0 ? area : null;

    [LibraryImport(Library, EntryPoint = "SDL_AddEventWatch")]
    internal static partial void AddEventWatch(delegate* unmanaged[Cdecl]<nint, Event*, int> watch, nint data);

    [LibraryImport(Library, EntryPoint = "SDL_DelEventWatch")]
    internal static partial void RemoveEventWatch(delegate* unmanaged[Cdecl]<nint, Event*, int> watch, nint data);

    [LibraryImport(Library, EntryPoint = "SDL_StartTextInput")]
    internal static partial void StartTextInput();

    [LibraryImport(Library, EntryPoint = "SDL_StopTextInput")]
    internal static partial void StopTextInput();

    /// <summary>Returns the size in the same units as mouse positions.</summary>
    [LibraryImport(Library, EntryPoint = "SDL_GetWindowSize")]
    internal static partial void GetWindowSize(nint window, out int width, out int height);

    /// <summary>Returns the size in pixels. On most Macs, this is twice the window size.</summary>
    [LibraryImport(Library, EntryPoint = "SDL_GL_GetDrawableSize")]
    internal static partial void GetWindowSizeInPixels(nint window, out int width, out int height);

    [LibraryImport(Library, EntryPoint = "SDL_HideWindow")]
    internal static partial void HideWindow(nint window);

    /// <summary>Allows the display to sleep.</summary>
    [LibraryImport(Library, EntryPoint = "SDL_EnableScreenSaver")]
    internal static partial void AllowSleep();

    [LibraryImport(Library, EntryPoint = "SDL_DisableScreenSaver")]
    internal static partial void KeepAwake();

    [LibraryImport(Library, EntryPoint = "SDL_SetTextInputRect")]
    internal static partial void SetTextInputRect(in Area area);

    [LibraryImport(Library, EntryPoint = "SDL_PushEvent")]
    internal static partial int PushEvent(ref Event sdlEvent);

    [LibraryImport(Library, EntryPoint = "SDL_free")]
    internal static partial void Free(nint memory);

    [LibraryImport(Library, EntryPoint = "SDL_NumJoysticks")]
    internal static partial int CountJoysticks();

    [LibraryImport(Library, EntryPoint = "SDL_IsGameController")]
    internal static partial int IsController(int joystick);

    [LibraryImport(Library, EntryPoint = "SDL_GameControllerOpen")]
    internal static partial nint OpenController(int joystick);

    [LibraryImport(Library, EntryPoint = "SDL_GameControllerClose")]
    internal static partial void CloseController(nint controller);

    [LibraryImport(Library, EntryPoint = "SDL_GameControllerGetAttached")]
    internal static partial int IsControllerAttached(nint controller);

    /// <summary>Turns a sensor on or off. Returns 0 on success, or -1 if the controller lacks this sensor.</summary>
    [LibraryImport(Library, EntryPoint = "SDL_GameControllerSetSensorEnabled")]
    internal static partial int EnableControllerSensor(nint controller, int sensor, int on);

    [LibraryImport(Library, EntryPoint = "SDL_GameControllerGetSensorData")]
    internal static partial int ReadControllerSensor(nint controller, int sensor, float* values, int count);

    /// <summary>Shows a native message box with an OK button.</summary>
    internal static void ShowMessage(string title, string text) =>
        _ = ShowSimpleMessageBox(kind: 0, title, text, window: 0);

    [LibraryImport(Library, EntryPoint = "SDL_ShowSimpleMessageBox", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int ShowSimpleMessageBox(uint kind, string title, string text, nint window);

    [LibraryImport(Library, EntryPoint = "SDL_GetWindowFlags")]
    private static partial uint GetWindowFlags(nint window);

    [LibraryImport(Library, EntryPoint = "SDL_CreateWindow", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nint CreateWindow(string title, int x, int y, int width, int height, int flags);

    [LibraryImport(Library, EntryPoint = "SDL_GetWindowDisplayIndex")]
    private static partial int GetWindowDisplayIndex(nint window);

    [LibraryImport(Library, EntryPoint = "SDL_GetDisplayUsableBounds")]
    private static partial int GetDisplayUsableBounds(int display, out Area area);

    [LibraryImport(Library, EntryPoint = "SDL_InitSubSystem")]
    private static partial int InitSubSystem(uint subsystems);

    [LibraryImport(Library, EntryPoint = "SDL_QuitSubSystem")]
    private static partial void QuitSubSystem(uint subsystems);

    [LibraryImport(Library, EntryPoint = "SDL_GetClipboardText")]
    private static partial nint GetClipboardText();

    [LibraryImport(Library, EntryPoint = "SDL_SetClipboardText", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int SetClipboardText(string text);

    [LibraryImport(Library, EntryPoint = "SDL_SetHint", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int SetHint(string name, string value);

    /// <summary>
    /// Makes new windows use the full resolution of high-DPI displays on a Mac. MonoGame has no setting for this, so
    /// its function for creating windows is replaced.
    /// </summary>
    static void EnableHighDpi()
    {
        const string Name = "SDL_CreateWindow";
        var create = typeof(Microsoft.Xna.Framework.Game).Assembly.GetType("Sdl+Window")?
            .GetField(Name, BindingFlags.Static | BindingFlags.NonPublic) ?? throw new MissingFieldException("Sdl+Window", Name);
        create.SetValue(null, Delegate.CreateDelegate(create.FieldType, typeof(Sdl), nameof(CreateHighDpiWindow)));
    }

    static nint CreateHighDpiWindow(string title, int x, int y, int width, int height, int flags) =>
        CreateWindow(title, x, y, width, height, flags | AllowHighDpi);

    static nint ResolveLibrary(string name, Assembly assembly, DllImportSearchPath? path)
    {
        if (name != Library)
            return 0;
        return NativeLibrary.Load(GetLibraryFile(), assembly, path);
    }

    static string GetLibraryFile()
    {
        if (OperatingSystem.IsWindows())
            return "SDL2.dll";
        return OperatingSystem.IsMacOS() ? "libSDL2-2.0.0.dylib" : "libSDL2-2.0.so.0";
    }

    internal readonly record struct Area(int X, int Y, int Width, int Height);

    /// <summary>
    /// The fields of SDL's events that the game uses. They overlap, because each event type has its own layout.
    /// </summary>
    [StructLayout(LayoutKind.Explicit, Size = 56)]
    internal struct Event
    {
        [FieldOffset(0)]
        internal uint Type;

        [FieldOffset(12)]
        internal byte WindowEventId;

        [FieldOffset(12)]
        internal fixed byte Text[TextLength];

        [FieldOffset(13)]
        internal byte KeyRepeat;

        [FieldOffset(16)]
        internal int Scancode;

        /// <summary>Text of a <see cref="LongTextEditing"/> event. The receiver must free it.</summary>
        [FieldOffset(16)]
        internal nint LongText;

        [FieldOffset(16)]
        internal byte MouseButton;

        /// <summary>The character on the key in the player's keyboard layout, in lower case.</summary>
        [FieldOffset(20)]
        internal int KeyCode;

        [FieldOffset(20)]
        internal int X;

        [FieldOffset(24)]
        internal int Y;

        /// <summary>Start of the part being edited in a <see cref="LongTextEditing"/> event.</summary>
        [FieldOffset(24)]
        internal int LongStart;

        [FieldOffset(28)]
        internal int LongLength;

        [FieldOffset(28)]
        internal float WheelX;

        [FieldOffset(32)]
        internal float WheelY;

        /// <summary>Start of the part being edited in a <see cref="TextEditing"/> event.</summary>
        [FieldOffset(44)]
        internal int Start;

        [FieldOffset(48)]
        internal int Length;
    }
}
