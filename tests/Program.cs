namespace Velmira.Tests;

/// <summary>
/// Opens a test scene in a window: <c>dotnet run --project tests SCENE</c>. With "game" as the scene, starts the game
/// and plays its stages automatically.
/// </summary>
public static class Program
{
    public static int Main(string[] args)
    {
        // Some tests run these modes in separate processes.
        if (args is ["room", ..])
            return Framework.RoomPlayer.Run(args);
        if (args is ["server", ..])
            return ServerProcess.Run(args);
        ContentFolder.AddTestContent();
        if (args is ["try", ..])
            return Window.QuickStart.Run(args[1..]);
        if (args is ["game", ..])
        {
            new SceneObject("AutoPlayer").Add<Window.AutoPlayer>();
            return Velmira.Program.Main();
        }

        return WindowHost.Run(args.FirstOrDefault() ?? "Demo");
    }
}
