using System.Reflection;
using System.Runtime.InteropServices;
using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>The game in a desktop window.</summary>
public static partial class WindowHost
{
    static GameWindow? window;

    internal static string Title { get; } = Assembly.GetEntryAssembly()?.GetName().Name ?? "The game";

    /// <summary>Where a developer wants to begin: "--scene NAME".</summary>
    public static string? RequestedScene => GetOption("--scene");

    /// <summary>For developers: "--flashes".</summary>
    internal static bool IsFlashMeterEnabled => Environment.GetCommandLineArgs().Contains("--flashes");

    /// <summary>
    /// Runs the game from its first scene until it quits; gives the exit code of the program. For developers, the
    /// program takes "--walk FILE" to play a <see cref="Walk"/>.
    /// </summary>
    /// <exception cref="NoGraphicsException"/>
    /// <exception cref="DllNotFoundException">A library beside the program is missing.</exception>
    public static int Run(string scene) => Run(scene, GetOption("--walk"));

    internal static int Run(string scene, string? steps)
    {
        if (!Sdl.HasDisplay())
        {
            Console.Error.WriteLine($"{Title} needs a display to open its window on, and there is none.");
            return 1;
        }
        // Without it every sound would fail, and with it the screen that plays it.
        AudioDevice.Load();
        SystemHeap.ReturnLargeBlocks();
        if (steps != null)
            ContentFolder.AddTestContent();
        var walk = steps == null ? null : new Walk(steps);
        window = new GameWindow(scene, walk);
        try
        {
            window.Run();
        }
        catch (NoSuitableGraphicsDeviceException e)
        {
            throw new NoGraphicsException(e);
        }
        // Never disposed: taking the device down can hang for ever in a software renderer, and the process ends here.
        Sdl.HideWindow(window.Window.Handle);
        if (walk?.Failure is not { } failure)
            return 0;
        Console.Error.WriteLine(failure);
        return 1;
    }

    /// <summary>Tells a player why there is no game; gives the exit code of the program.</summary>
    /// <param name="scene">
    /// Shows the reason. Where no window can, a message of the system does; on some systems that has Latin letters alone.
    /// </param>
    public static int ShowStartupError(string reason, string scene)
    {
        Console.Error.WriteLine(reason);
        if (ShowInScene(scene))
            return 1;
        if (OperatingSystem.IsWindows())
            _ = MessageBox(0, reason, Title, 0);
        else
            ShowMessage(reason);
        return 1;
    }

    /// <summary>The picture as it is drawn now, as a JPEG or PNG file; empty without a window.</summary>
    internal static byte[] Capture(bool png) => window?.Capture(png) ?? [];

    /// <summary>Ends the program after this frame.</summary>
    internal static void Quit() => window?.Exit();

    /// <returns>False without the scene's file or a library, and after a window that broke down.</returns>
    static bool ShowInScene(string scene)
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

    static void ShowMessage(string text)
    {
        try
        {
            if (Sdl.HasDisplay())
                Sdl.ShowMessage(Title, text);
        }
        catch (DllNotFoundException)
        {
            // Then the terminal alone tells it.
        }
    }

    /// <summary>Needs no library beside the program: who opens that inside the packed folder has none.</summary>
    [LibraryImport("user32", EntryPoint = "MessageBoxW", StringMarshalling = StringMarshalling.Utf16)]
    private static partial int MessageBox(nint owner, string text, string title, uint kind);

    static string? GetOption(string name)
    {
        string[] arguments = Environment.GetCommandLineArgs();
        int index = Array.IndexOf(arguments, name);
        return index >= 0 && index + 1 < arguments.Length ? arguments[index + 1] : null;
    }
}
