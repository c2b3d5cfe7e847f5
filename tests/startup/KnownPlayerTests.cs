namespace Velmira.Tests.Startup;

/// <summary>Tests of a game whose player the server knows.</summary>
public abstract class KnownPlayerTests : IDisposable
{
    private protected readonly StartWorld world = new();
    private protected readonly TestClient player;

    protected KnownPlayerTests()
    {
        player = TestClient.AfterTutorial(world.Server);
        StartWorld.Know(player);
    }

    public void Dispose()
    {
        player.Dispose();
        world.Dispose();
        GC.SuppressFinalize(this);
    }
}
