namespace Velmira.Tests;

/// <summary>
/// Opens a scene of the tests in a window, to be looked at: <c>dotnet run --project tests</c>. With "game" it opens the game
/// itself, and somebody who plays its stages.
/// </summary>
public static class Program
{
    public static int Main(string[] args)
    {
        if (args is ["room", ..])
            return Framework.RoomPlayer.Run(args);
        ContentFolder.AddTestContent();
        if (args is ["game", ..])
        {
            new SceneObject("Finger").Add<Window.AutoPlayer>();
            return Velmira.Program.Main();
        }
        return WindowHost.Run(args.FirstOrDefault() ?? "Demo");
    }
}
