namespace Velmira.Tests;

/// <summary>Base class for server tests without the game. The client's player has finished the tutorial.</summary>
public abstract class ServerTests : IDisposable
{
    private protected readonly TestServer server = new();
    private protected readonly TestClient client;

    protected ServerTests() => client = TestClient.CreatePlayerAfterTutorial(server);

    public void Dispose()
    {
        NoErrors.In(server.Errors);
        client.Dispose();
        server.Dispose();
        GC.SuppressFinalize(this);
    }
}
