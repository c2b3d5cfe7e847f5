using System.Reflection;
using System.Runtime.InteropServices;
using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>Runs the game in a window.</summary>
public static partial class WindowHost
{
    const int SuccessExitCode = 0, FailureExitCode = 1;

    static GameWindow? window;

    /// <summary>Speed of the game, as a multiple of real time.</summary>
    internal static int GameSpeed { get; set; } = 1;

    internal static string Title { get; } = Assembly.GetEntryAssembly()?.GetName().Name ?? "The game";

    /// <summary>The first scene, as chosen by a developer with "--scene NAME", or null.</summary>
    public static string? RequestedScene => GetOption("--scene");

    /// <summary>Whether to warn about flashing images: "--flashes".</summary>
    internal static bool IsFlashMeterEnabled => Environment.GetCommandLineArgs().Contains("--flashes");

    /// <summary>
    /// Runs the game from its first scene until it quits. Returns the exit code. With "--walk FILE", the game is played
    /// by a <see cref="Walkthrough"/>.
    /// </summary>
    /// <exception cref="NoGraphicsException"/>
    /// <exception cref="DllNotFoundException">A library in the program's folder is missing.</exception>
    public static int Run(string scene) => Run(scene, GetOption("--walk"));

    internal static int Run(string scene, string? walkFile)
    {
        if (!Sdl.TryConfigure())
        {
            Console.Error.WriteLine($"{Title} needs a display, but there is none.");
            return FailureExitCode;
        }

        // Load the sound library now, so that a missing file is reported before the game starts.
        AudioDevice.Load();
        SystemHeap.ReturnLargeBlocksWhenFreed();

        if (walkFile != null)
            ContentFolder.AddTestContent();
        var walkthrough = walkFile == null ? null : new Walkthrough(walkFile);
        window = new GameWindow(scene, walkthrough);

        try
        {
            window.Run();
        }
        catch (NoSuitableGraphicsDeviceException e)
        {
            throw new NoGraphicsException(e);
        }

        // The program is about to exit, so only hide the window. Some software renderers hang if it's disposed.
        Sdl.HideWindow(window.Window.Handle);

        if (walkthrough?.Failure is not { } failure)
            return SuccessExitCode;
        Console.Error.WriteLine(failure);
        return FailureExitCode;
    }

    /// <summary>Shows the player why the game can't start. Returns the exit code.</summary>
    /// <param name="scene">
    /// Scene that shows the reason. If it can't be shown, a native message box appears, which supports only Latin
    /// characters on some systems.
    /// </param>
    public static int ShowStartupError(string reason, string scene)
    {
        Console.Error.WriteLine(reason);
        if (!TryRunScene(scene))
            ShowSystemMessage(reason);
        return FailureExitCode;
    }

    /// <summary>Returns the current frame as a JPEG or PNG file, or an empty array if there is no window.</summary>
    internal static byte[] Capture(bool png, int width = Screen.Width) => window?.Capture(png, width) ?? [];

    /// <summary>Quits the program after this frame.</summary>
    internal static void Quit() => window?.Exit();

    /// <summary>Runs a scene in a window until it is closed. Returns false if no window can be opened.</summary>
    static bool TryRunScene(string scene)
    {
        if (window != null || !Scenes.Exists(scene))
            return false;

        try
        {
            Run(scene);
            return true;
        }
        catch (Exception e) when (e is NoGraphicsException or DllNotFoundException or BadImageFormatException)
        {
            return false;
        }
    }

    static void ShowSystemMessage(string text)
    {
        if (OperatingSystem.IsWindows())
        {
            _ = MessageBox(owner: 0, text, Title, kind: 0);
            return;
        }

        try
        {
            if (Sdl.TryConfigure())
                Sdl.ShowMessage(Title, text);
        }
        catch (DllNotFoundException)
        {
            // The message is still visible in the terminal.
        }
    }

    /// <summary>
    /// Shows a message with Windows itself instead of SDL, because SDL is missing if the player starts the game from
    /// inside the ZIP file.
    /// </summary>
    [LibraryImport("user32", EntryPoint = "MessageBoxW", StringMarshalling = StringMarshalling.Utf16)]
    private static partial int MessageBox(nint owner, string text, string title, uint kind);

    static string? GetOption(string name)
    {
        string[] arguments = Environment.GetCommandLineArgs();
        int index = Array.IndexOf(arguments, name);
        return index >= 0 && index + 1 < arguments.Length ? arguments[index + 1] : null;
    }
}
