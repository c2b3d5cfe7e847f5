using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Stage;

/// <summary>Runs the game with its own server. A new player starts on the home screen and plays stages.</summary>
sealed class StageGame : StageSteps, IDisposable
{
    public const string FirstStage = "stg_01_0001";

    /// <summary>Request that sends the result of a stage.</summary>
    public const string ResultPath = "story/puzzle_result";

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

    /// <summary>Returns the most recent result that the game has sent to the server.</summary>
    public RequestStoryPuzzleResult GetSentResult()
    {
        var request = Proxy.Requests.Last(static request => request.Path == ResultPath);
        return RecordJson.Read<RequestStoryPuzzleResult>(request.Body);
    }

    /// <summary>Changes the player's state on the server without notifying the game.</summary>
    public void ChangeServerState(Action<PlayerState> change) => game.Server.ChangeState(player, change);

    public static MasterStage GetStage(string id = FirstStage) => WebMasterData.Instance.Master.masterStage.Find(row => row.id == id)!;

    /// <summary>Opens the entrance and goes to the team panel.</summary>
    public void OpenEntrance(string stage = FirstStage)
    {
        PazzleEntrance.StoryId = stage;
        Bars.Close();
        NullScene.MoveNextScene("PazzleEntrance");
        OpenTeamPanel();
    }

    /// <summary>Opens the entrance, starts the stage and waits for the puzzle.</summary>
    public void StartStage(string stage = FirstStage)
    {
        OpenEntrance(stage);
        Tap("StartButton");
        WaitForPuzzle();
    }

    /// <summary>Returns the player's best score in the first stage, as saved on the server.</summary>
    public int GetSavedScore() => ServerState.Stories.Single(static story => story.storyId == FirstStage).highLikePoint;

    /// <summary>Waits for the error message of a request, restores the connection, and retries the request.</summary>
    public void RetryFailedRequest()
    {
        Host.RunUntil(() => CommonDialog.Instance.IsOpen());
        Proxy.Fault = null;
        AnswerDialog("Retry");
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
