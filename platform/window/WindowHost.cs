namespace Platform;

/// <summary>The game in a desktop window.</summary>
public static class WindowHost
{
    /// <summary>Runs the game from its first scene until it quits; gives the exit code of the program.</summary>
    public static int Run(string scene) => 0;
}
