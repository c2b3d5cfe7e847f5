namespace Velmira.Tests;

/// <summary>Opens a scene of the tests in a window, to be looked at: <c>dotnet run --project tests</c>.</summary>
public static class Program
{
    public static int Main(string[] args)
    {
        if (args is ["room", ..])
            return Framework.RoomPlayer.Run(args);
        ContentFolder.AddTests();
        return WindowHost.Run(args.FirstOrDefault() ?? "Demo");
    }
}
