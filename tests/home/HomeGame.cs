using System.Numerics;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Home;

/// <summary>A player who has come home, on the game's own server.</summary>
sealed class HomeGame : IDisposable
{
    readonly StartupGame world = new();

    /// <param name="changeState">What the server holds of the player beforehand.</param>
    /// <param name="hour">Of the first day; the next day begins with 24.</param>
    public HomeGame(Action<PlayerState>? changeState = null, int hour = 9)
    {
        Now = new DateTimeOffset(2027, 1, 5, 0, 0, 0, TimeSpan.FromHours(9)).AddHours(hour);
        Player = TestClient.AfterTutorial(world.Server);
        if (changeState != null)
            Store(changeState);
        StartupGame.SaveAccount(Player);
        world.Start();
        GoHome();
    }

    public TestHost Host => world.Host;

    public Wire Wire => world.Wire;

    public TestClient Player { get; }

    public static UserData User => StartupGame.User;

    /// <summary>The time of server and game.</summary>
    public DateTimeOffset Now
    {
        get => world.Server.Clock.Now;
        set => world.Server.Clock.Now = value;
    }

    public PlayerState Stored => world.Server.GetState(Player);

    /// <summary>What an idol says; empty while all are silent.</summary>
    public string Speech => Host.Get("CharaSerif").IsShown ? Host.Text("CharaSerif/Text") : "";

    public static bool CanTap(string path) => StartupGame.CanTap(path);

    public void See(string scene) => world.WaitForScene(scene);

    public void Tap(string path) => world.Tap(path);

    public string Answer(string button) => world.AnswerDialog(button);

    public void Fill(string field, string text) => world.Fill(field, text);

    /// <summary>The player closes the game, whatever it was doing, and comes home again.</summary>
    public void Restart()
    {
        world.Restart();
        GoHome();
    }

    /// <summary>The same, until the game tells something on its way home.</summary>
    public void RestartToDialog()
    {
        world.Restart();
        world.TapUntil(static () => CommonDialog.Instance.IsOpen());
    }

    /// <summary>Opens a screen as another one would.</summary>
    public void Open(string scene)
    {
        NullScene.MoveNextScene(scene);
        See(scene);
    }

    public void Flick(float x, float height, int frames = 12)
    {
        var from = new Vector2(Screen.Width / 2f, Screen.Height * height);
        Host.Drag(from, from + new Vector2(x, 0), frames);
        Host.Frames(30);
    }

    /// <summary>The slot of the idol who stands in the middle.</summary>
    public int GetCenterSlot() => Enumerable.Range(0, 3).MinBy(slot => Math.Abs(Host.Get("CharaDeck").Child(slot).Position.X));

    public void Dispose()
    {
        Player.Dispose();
        world.Dispose();
    }

    /// <summary>Changes what the server holds of the player; the game does not hear of it.</summary>
    public void Store(Action<PlayerState> change) => world.Server.Change(Player, change);

    void GoHome()
    {
        world.TapUntilScene("Title");
        world.TapUntilScene("Home");
        Host.Frames();
    }
}
