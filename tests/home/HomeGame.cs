using System.Numerics;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Home;

/// <summary>Runs the game with its own server. A new player is logged in and starts on the home screen.</summary>
sealed class HomeGame : IDisposable
{
    readonly StartupGame game = new();

    /// <param name="changeState">Changes the player's state on the server before the game starts.</param>
    /// <param name="hour">Time at which the game starts, in hours after midnight on the first day.</param>
    public HomeGame(Action<PlayerState>? changeState = null, int hour = 9)
    {
        Now = new DateTimeOffset(2027, 1, 5, 0, 0, 0, TimeSpan.FromHours(9)).AddHours(hour);
        Player = TestClient.CreatePlayerAfterTutorial(game.Server);
        if (changeState != null)
            ChangeServerState(changeState);
        StartupGame.SaveAccount(Player);
        game.Start();
        GoHome();
    }

    public TestHost Host => game.Host;

    public TestServer Server => game.Server;

    public TestProxy Proxy => game.Proxy;

    public TestClient Player { get; }

    public static UserData User => StartupGame.User;

    /// <summary>Current time on the server and in the game.</summary>
    public DateTimeOffset Now
    {
        get => game.Server.Clock.Now;
        set => game.Server.Clock.Now = value;
    }

    public PlayerState ServerState => game.Server.GetState(Player);

    /// <summary>The line in the speech bubble, or "" if it is hidden.</summary>
    public string Speech => Host.Get("CharaSerif").IsShown ? Host.Text("CharaSerif/Text") : "";

    public static bool CanTap(string path) => StartupGame.CanTap(path);

    public void WaitForScene(string scene) => game.WaitForScene(scene);

    public void Tap(string path) => game.Tap(path);

    public string AnswerDialog(string button) => game.AnswerDialog(button);

    public void Fill(string field, string text) => game.Fill(field, text);

    /// <summary>Restarts the game and returns to the home screen.</summary>
    public void Restart()
    {
        game.Restart();
        GoHome();
    }

    /// <summary>Restarts the game and stops at the first dialog.</summary>
    public void RestartToDialog()
    {
        game.Restart();
        game.TapUntilDialog();
    }

    public void Open(string scene)
    {
        NullScene.MoveNextScene(scene);
        WaitForScene(scene);
    }

    /// <summary>Flicks to the left or right, and waits until the idols have moved.</summary>
    /// <param name="distance">Distance in pixels, negative to the left.</param>
    /// <param name="height">Distance from the bottom of the screen, as a fraction of the screen height.</param>
    public void Flick(float distance, float height, int frames = 12)
    {
        var start = new Vector2(Screen.Width / 2f, Screen.Height * height);
        Host.Drag(start, start + new Vector2(distance, 0), frames);
        Host.RunFrames(30);
    }

    /// <summary>Returns the slot of the idol in the center.</summary>
    public int GetCenterSlot() => Enumerable.Range(0, 3).MinBy(slot => Math.Abs(Host.Get("CharaDeck").Child(slot).Position.X));

    public void Dispose()
    {
        Player.Dispose();
        game.Dispose();
    }

    /// <summary>Changes the player's state on the server without notifying the game.</summary>
    public void ChangeServerState(Action<PlayerState> change) => game.Server.ChangeState(Player, change);

    void GoHome()
    {
        game.TapUntilScene("Home");
        Host.RunFrames();
    }
}
