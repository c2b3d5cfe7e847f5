using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Stage;

/// <summary>A player who enters stages on the game's own server.</summary>
sealed class StageGame : StageSteps, IDisposable
{
    readonly StartupGame world;
    readonly TestClient player;

    /// <param name="day">Number of days since the start of the server. Decides which events are open.</param>
    public StageGame(int day = 0, Action<PlayerState>? changePlayer = null)
        : this(new StartupGame(), day, changePlayer)
    {
    }

    StageGame(StartupGame world, int day, Action<PlayerState>? changePlayer)
        : base(world)
    {
        this.world = world;
        world.Server.Clock.Now += TimeSpan.FromDays(day);
        player = TestClient.CreatePlayerAfterTutorial(world.Server);
        if (changePlayer != null)
            world.Server.ChangeState(player, changePlayer);
        StartupGame.SaveAccount(player);
        world.Start();
        GoHome();
    }

    public TestProxy Proxy => world.Proxy;

    public PlayerState ServerState => world.Server.GetState(player);

    /// <summary>Returns a stage from the game's master data.</summary>
    public static MasterStage GetStage(string id) => WebMasterData.Instance.Master.masterStage.Find(row => row.id == id)!;

    /// <summary>Opens the entrance and goes to the team panel.</summary>
    public void OpenEntrance(string stage = "stg_01_0001")
    {
        PazzleEntrance.StoryId = stage;
        Bars.Close();
        NullScene.MoveNextScene("PazzleEntrance");
        OpenTeamPanel();
    }

    public void Restart()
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
