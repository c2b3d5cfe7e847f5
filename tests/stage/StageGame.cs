using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Stage;

/// <summary>A player who enters stages by touch, on the game's own server.</summary>
sealed class StageGame : StageSteps, IDisposable
{
    readonly StartWorld world;
    readonly TestClient player;

    public StageGame()
        : this(new StartWorld())
    {
    }

    StageGame(StartWorld world)
        : base(world)
    {
        this.world = world;
        player = TestClient.Keeper(world.Server);
        StartWorld.Know(player);
        world.Start();
        world.TouchTo("Title");
        world.TouchTo("Home");
    }

    public Wire Wire => world.Wire;

    public PlayerState Stored => world.Server.StateOf(player);

    /// <summary>A row of the tables, as the game has them.</summary>
    public static MasterStage StageRow(string id) => WebMasterData.Instance.Master.masterStage.Find(row => row.id == id)!;

    /// <summary>Opens the entrance, up to the team.</summary>
    public void Enter(string stage = "stg_01_0001")
    {
        PazzleEntrance.StoryId = stage;
        Bars.Close();
        NullScene.MoveNextScene("PazzleEntrance");
        ChooseTeam();
    }

    public void Dispose()
    {
        player.Dispose();
        world.Dispose();
    }
}
