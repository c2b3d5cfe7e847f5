using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Stage;

/// <summary>A player who enters stages by touch, on the game's own server.</summary>
sealed class StageGame : StageSteps, IDisposable
{
    readonly StartupGame world;
    readonly TestClient player;

    /// <param name="day">The world's age: events come and go.</param>
    public StageGame(int day = 0, Action<PlayerState>? changePlayer = null)
        : this(new StartupGame(), day, changePlayer)
    {
    }

    StageGame(StartupGame world, int day, Action<PlayerState>? changePlayer)
        : base(world)
    {
        this.world = world;
        world.Server.Clock.Now += TimeSpan.FromDays(day);
        player = TestClient.AfterTutorial(world.Server);
        if (changePlayer != null)
            world.Server.Change(player, changePlayer);
        StartupGame.SaveAccount(player);
        world.Start();
        GoHome();
    }

    public Wire Wire => world.Wire;

    public PlayerState Stored => world.Server.GetState(player);

    /// <summary>A row of the tables, as the game has them.</summary>
    public static MasterStage StageRow(string id) => WebMasterData.Instance.Master.masterStage.Find(row => row.id == id)!;

    /// <summary>Opens the entrance, up to the team.</summary>
    public void Enter(string stage = "stg_01_0001")
    {
        PazzleEntrance.StoryId = stage;
        Bars.Close();
        NullScene.MoveNextScene("PazzleEntrance");
        OpenTeam();
    }

    /// <summary>The game is ended by force, and opened again.</summary>
    public void KillAndRestart()
    {
        world.Restart();
        GoHome();
    }

    void GoHome()
    {
        world.TapUntilScene("Title");
        world.TapUntilScene("Home");
    }

    public void Dispose()
    {
        player.Dispose();
        world.Dispose();
    }
}
