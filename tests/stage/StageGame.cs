using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Stage;

/// <summary>Runs the game with its own server. A new player starts on the home screen and plays stages.</summary>
sealed class StageGame : StageSteps, IDisposable
{
    readonly StartupGame game;
    readonly TestClient player;

    /// <param name="day">Number of days since the server was first started. Determines which events are open.</param>
    public StageGame(int day = 0, Action<PlayerState>? changePlayer = null)
        : this(new StartupGame(), day, changePlayer)
    {
    }

    StageGame(StartupGame game, int day, Action<PlayerState>? changePlayer)
        : base(game)
    {
        this.game = game;
        game.Server.Clock.Now += TimeSpan.FromDays(day);
        player = TestClient.CreatePlayerAfterTutorial(game.Server);
        if (changePlayer != null)
            game.Server.ChangeState(player, changePlayer);
        StartupGame.SaveAccount(player);
        game.Start();
        GoHome();
    }

    public TestProxy Proxy => game.Proxy;

    public PlayerState ServerState => game.Server.GetState(player);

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
        game.Restart();
        GoHome();
    }

    void GoHome()
    {
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");
    }

    public void Dispose()
    {
        player.Dispose();
        game.Dispose();
    }
}
