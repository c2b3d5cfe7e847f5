namespace Velmira.Tests;

/// <summary>
/// Opens a test scene in a window: <c>dotnet run --project tests</c>. With "game", it starts the game and plays the
/// stages automatically.
/// </summary>
public static class Program
{
    public static int Main(string[] args)
    {
        if (args is ["room", ..])
            return Framework.RoomPlayer.Run(args);
        if (args is ["server", ..])
            return ServerProcess.Run(args);
        ContentFolder.AddTestContent();
        if (args is ["game", ..])
        {
            new SceneObject("Finger").Add<Window.AutoPlayer>();
            return Velmira.Program.Main();
        }
        return WindowHost.Run(args.FirstOrDefault() ?? "Demo");
    }
}
