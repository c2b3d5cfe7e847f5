namespace Velmira.Tests.Startup;

/// <summary>Base class for tests with an existing account.</summary>
public abstract class ExistingPlayerTests : IDisposable
{
    protected const string PlayerName = "あかり";

    private protected readonly StartupGame game = new();
    private protected readonly TestClient player;

    protected ExistingPlayerTests()
    {
        player = TestClient.CreatePlayerAfterTutorial(game.Server, PlayerName);
        StartupGame.SaveAccount(player);
    }

    public void Dispose()
    {
        player.Dispose();
        game.Dispose();
        GC.SuppressFinalize(this);
    }
}
