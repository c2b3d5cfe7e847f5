using System.Reflection;

namespace Platform;

/// <summary>The game in a desktop window.</summary>
public static class WindowHost
{
    private static GameWindow? window;

    internal static string Title { get; } = Assembly.GetEntryAssembly()?.GetName().Name ?? "The game";

    /// <summary>Runs the game from its first scene until it quits; gives the exit code of the program.</summary>
    public static int Run(string scene)
    {
        if (!Sdl.HasDisplay())
        {
            Console.Error.WriteLine($"{Title} needs a display to open its window on, and there is none.");
            return 1;
        }
        using (window = new GameWindow(scene))
        {
            window.Run();
        }
        window = null;
        return 0;
    }

    /// <summary>The picture as it is drawn now, as a JPEG file; empty without a window.</summary>
    internal static byte[] Capture() => window?.Capture() ?? [];

    /// <summary>Ends the program after this frame.</summary>
    internal static void Quit() => window?.Exit();
}
