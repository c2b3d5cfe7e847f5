using System.Numerics;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Home;

/// <summary>Runs the game with its own server. A new player is logged in and starts on the home screen.</summary>
sealed class HomeGame : IDisposable
{
    readonly StartupGame world = new();

    /// <param name="changeState">Changes the player's state on the server before the game starts.</param>
    /// <param name="hour">Start time, in hours since the start of the first day.</param>
    public HomeGame(Action<PlayerState>? changeState = null, int hour = 9)
    {
        Now = new DateTimeOffset(2027, 1, 5, 0, 0, 0, TimeSpan.FromHours(9)).AddHours(hour);
        Player = TestClient.CreatePlayerAfterTutorial(world.Server);
        if (changeState != null)
            ChangeServerState(changeState);
        StartupGame.SaveAccount(Player);
        world.Start();
        GoHome();
    }

    public TestHost Host => world.Host;

    public TestProxy Proxy => world.Proxy;

    public TestClient Player { get; }

    public static UserData User => StartupGame.User;

    /// <summary>Current time on the server and in the game.</summary>
    public DateTimeOffset Now
    {
        get => world.Server.Clock.Now;
        set => world.Server.Clock.Now = value;
    }

    public PlayerState ServerState => world.Server.GetState(Player);

    /// <summary>The line in the speech bubble, or "" if it is hidden.</summary>
    public string Speech => Host.Get("CharaSerif").IsShown ? Host.Text("CharaSerif/Text") : "";

    public static bool CanTap(string path) => StartupGame.CanTap(path);

    public void WaitForScene(string scene) => world.WaitForScene(scene);

    public void Tap(string path) => world.Tap(path);

    public string AnswerDialog(string button) => world.AnswerDialog(button);

    public void Fill(string field, string text) => world.Fill(field, text);

    /// <summary>Restarts the game, even in the middle of a screen, and returns to the home screen.</summary>
    public void Restart()
    {
        world.Restart();
        GoHome();
    }

    /// <summary>Restarts the game and stops at the first dialog.</summary>
    public void RestartToDialog()
    {
        world.Restart();
        world.TapUntil(static () => CommonDialog.Instance.IsOpen());
    }

    /// <summary>Opens a screen directly.</summary>
    public void Open(string scene)
    {
        NullScene.MoveNextScene(scene);
        WaitForScene(scene);
    }

    public void Flick(float x, float height, int frames = 12)
    {
        var from = new Vector2(Screen.Width / 2f, Screen.Height * height);
        Host.Drag(from, from + new Vector2(x, 0), frames);
        Host.Frames(30);
    }

    /// <summary>Returns the slot of the idol in the center.</summary>
    public int GetCenterSlot() => Enumerable.Range(0, 3).MinBy(slot => Math.Abs(Host.Get("CharaDeck").Child(slot).Position.X));

    public void Dispose()
    {
        Player.Dispose();
        world.Dispose();
    }

    /// <summary>Changes the player's state on the server without notifying the game.</summary>
    public void ChangeServerState(Action<PlayerState> change) => world.Server.ChangeState(Player, change);

    void GoHome()
    {
        world.TapUntilScene("Title");
        world.TapUntilScene("Home");
        Host.Frames();
    }
}
